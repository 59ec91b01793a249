/*
 * Tests a list of numbered blocks, each holding texts under entry numbers, that component modules
 * fill and read. Texts come in through the supplier interface and go out through the receiver one;
 * Module plays both parts. Blocks are saved one by one, with the first four bytes in the clear and
 * the rest transformed. The tests cover a round trip with and without a key, older and newer
 * formats, and damaged data.
 */
#include "foundation/records/ObjetListe.h"

#include "foundation/containers/BlocMemoire.h"
#include "foundation/containers/Tableau.h"
#include "support/Damage.h"

namespace {

/// What a component module brings: a text for each block, and an ear for the entries.
struct Module : IFournisseurTextes, IRecepteurTextes {
  void Reserve0() override {}
  void Reserve1() override {}
  const char* pszGetTexte(uint32_t block) override {
    text = prefix + std::to_string(block);
    // The pointer is good until the next call, which overwrites the member behind it.
    return text.c_str();
  }
  void RecoitTexte(uint32_t block, const char* entry) override {
    heard += std::to_string(block) + "=" + (entry ? entry : "(none)") + " ";
  }
  // Empties the record as it returns it, so each check sees just what came since the last one.
  std::string Heard() { return std::exchange(heard, ""); }

  std::string prefix, text, heard;
};

struct Source {
  uint32_t number;
  uint8_t rest[112];
};

void Fill(CXObjetListe& list, Module& module) {
  CXTableau source(sizeof(Source), 1, 0);
  for (uint32_t number : {10, 20}) {
    const Source record{number, {}};
    source.Ajoute(&record);
  }
  ASSERT_TRUE(list.bInit(0x11, 0x22, 0x33, &source));
  for (int32_t entry : {3, 9, 5}) {
    // Makes every text unique: entry 9 of block 20 becomes "9/20", so a mix-up of blocks or
    // entries is visible.
    module.prefix = std::to_string(entry) + "/";
    ASSERT_TRUE(list.bAjouteTextes(entry, &module));
  }
}

TEST(ListObject, ModulesReachItThroughItsTable) {
  auto* list = new CXObjetListe;
  // The first word of the object is the address of its function table. Modules call by position,
  // so the order of the virtual functions must not change.
  void** table = *reinterpret_cast<void***>(list);
  const auto call = [&](int position) {
    return reinterpret_cast<uint32_t (*)(void*, uint32_t, uint32_t, uint32_t)>(table[position])(list, 0, 0,
                                                                                                0);
  };
  EXPECT_EQ(call(0), 1u);
  EXPECT_EQ(call(1), 1u);
  EXPECT_EQ(call(2), 0u);
  EXPECT_EQ(call(9), 1u);
  EXPECT_EQ(call(10), 0u);  // no such block
  EXPECT_EQ(call(11), 1u);
  EXPECT_EQ(call(12), 1u);
  EXPECT_EQ(call(15), UINT32_MAX);
  EXPECT_EQ(call(16), 1u);
  call(6);  // destroys it: the sanitiser sees a leak otherwise
}

TEST(ListObject, SavedBlocksComeBack) {
  Module module;
  CXObjetListe list, copy;
  Fill(list, module);
  uint32_t entries = 0, identity[2] = {};
  list.nGetInfo(&entries, identity);
  EXPECT_EQ(entries, 3u);
  EXPECT_EQ(identity[0], 0x11u);
  EXPECT_EQ(identity[1], 0x22u);

  const uint8_t key[16] = {1, 2, 3};
  // The cast gives both elements one type, which the braced list needs. The round trip runs first
  // without a key, then with one.
  for (const uint8_t* state : {static_cast<const uint8_t*>(nullptr), key}) {
    CXBlocMemoire bytes;
    EXPECT_FALSE(list.bSauveBloc(30, &bytes, state));
    ASSERT_TRUE(list.bSauveBloc(20, &bytes, state));
    // The version 5 stands readable at the front; the next word must not show a plain 5, as the
    // transforms start there.
    EXPECT_EQ(memcmp(bytes.pDonnees(), "\x05\0\0\0", 4), 0);
    EXPECT_NE(memcmp(bytes.pDonnees() + 4, "\x05\0\0\0", 4), 0);
    // Needed before each round, since a block that is already present is refused.
    copy.Vide();
    ASSERT_TRUE(copy.bChargeBloc(20, &bytes, state));
    EXPECT_FALSE(copy.bChargeBloc(20, &bytes, state));  // it is there already
    // Each call delivers one text and returns its entry number, in the order of adding and not
    // sorted. At the end it delivers null and returns -1.
    EXPECT_EQ(copy.nParcourt(&module), 3);
    EXPECT_EQ(copy.nParcourt(&module), 9);
    EXPECT_EQ(copy.nParcourt(&module), 5);
    EXPECT_EQ(copy.nParcourt(&module), -1);
    EXPECT_EQ(module.Heard(), "20=3/20 20=9/20 20=5/20 20=(none) ");
  }
  copy.nGetInfo(&entries, nullptr);
  EXPECT_EQ(entries, 3u);
  copy.Vide();
  // Emptying the list also clears the identity, not just the entries.
  copy.nGetInfo(&entries, identity);
  EXPECT_EQ(entries + identity[0] + identity[1], 0u);
}

CXBlocMemoire& Bytes(CXSerialBuffer& buffer) {
  // Static, so the next call overwrites what the returned reference shows; use it before calling
  // again.
  static CXBlocMemoire bytes;
  const uint32_t size = buffer.nEncodeEtRembobine();
  EXPECT_TRUE(bytes.SetContenu(buffer.pContenu(), size));
  return bytes;
}

TEST(ListObject, ReadsOlderAndNewerFormats) {
  for (uint32_t version : {1, 2, 3, 4}) {
    SCOPED_TRACE(version);
    CXSerialBuffer buffer, stored;
    buffer.SetDebutTransforme(4);
    // Versions 1 to 3 are stored as they are; compression and scrambling come with version 4.
    if (version == 4) buffer.SetCompression(true), buffer.SetModeBrouillage();
    buffer.__FluxEcritU32(version).__FluxEcritU32(1).__FluxEcritU32(2);
    // This word exists from version 3 on, and the 0 further down from version 2 on.
    if (version > 2) buffer.__FluxEcritU32(7);
    buffer.__FluxEcritU32(1);
    if (version > 1) buffer.__FluxEcritU32(0);
    buffer.__FluxEcritU32(6);
    stored.__FluxEcritU32(6).__FluxEcritU32(4).EcritSz("text");
    // The stored entries are preceded by their total size in bytes.
    buffer.__FluxEcritU32(stored.nTaille()).Ecrit(stored.pContenu(), stored.nTaille());

    Module module;
    CXObjetListe list, again;
    ASSERT_TRUE(list.bChargeBloc(7, &Bytes(buffer), nullptr));
    module.prefix = "new ";
    // A list loaded from an old format must still accept new entries, here number 8 after number
    // 6.
    ASSERT_TRUE(list.bAjouteTextes(8, &module));
    CXBlocMemoire saved;  // in today's format
    ASSERT_TRUE(list.bSauveBloc(7, &saved, nullptr));
    ASSERT_TRUE(again.bChargeBloc(7, &saved, nullptr));
    EXPECT_EQ(again.nParcourt(&module), 6);
    EXPECT_EQ(again.nParcourt(&module), 8);
    EXPECT_EQ(module.Heard(), "7=text 7=new 7 ");
  }

  const auto loads = [](uint32_t version, uint32_t required) {
    CXSerialBuffer buffer;
    buffer.SetDebutTransforme(4);
    buffer.SetCompression(true);
    buffer.SetModeBrouillage();
    buffer.__FluxEcritU32(version).__FluxEcritU32(required);
    // The unknown word 99 lies inside this sized block, so a reader can skip it.
    const uint32_t block = buffer.DebutBloc();
    for (uint32_t word : {1, 2, 7, 0, 0, 0, 99})
      buffer.__FluxEcritU32(word);  // with one that is not known yet
    buffer.EcritTailleBloc(block);
    buffer.__FluxEcritU32(0);
    return CXObjetListe().bChargeBloc(7, &Bytes(buffer), nullptr) != 0;
  };
  // The second word is the lowest version a reader must know: a version 6 that asks for 5 loads,
  // one that asks for 6 does not, and version 0 is refused.
  EXPECT_TRUE(loads(6, 5));
  EXPECT_FALSE(loads(6, 6));
  EXPECT_FALSE(loads(0, 5));
}

TEST(ListObject, SurvivesAnyInput) {
  Module module;
  CXObjetListe list;
  Fill(list, module);
  CXBlocMemoire saved;
  ASSERT_TRUE(list.bSauveBloc(10, &saved, nullptr));
  const auto load = [&](const void* bytes, size_t size) {
    CXBlocMemoire block;
    EXPECT_TRUE(block.SetContenu(bytes, size));
    CXObjetListe damaged;
    const bool whole = damaged.bChargeBloc(10, &block, nullptr);
    // Walks the list even when loading failed, as a half-filled one must be usable too. Four calls
    // cover the three entries and the end.
    for (int i = 0; i < 4; ++i) damaged.nParcourt(&module);
    module.Heard();
    return whole;
  };
  // Behind the transforms, where the fields are.
  CXSerialBuffer buffer;
  // These three settings must be those the block was saved with, or EcritCode could not recover
  // the plain bytes.
  buffer.SetDebutTransforme(4);
  buffer.SetCompression(true);
  buffer.SetModeBrouillage();
  buffer.EcritCode(saved.pDonnees(), saved.nTaille());
  buffer.Rembobine();
  const std::string plain(reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille());
  support::damage(plain, 8, [&](std::string_view bytes) {
    CXSerialBuffer again;
    again.SetDebutTransforme(4);
    again.SetCompression(true);
    again.SetModeBrouillage();
    again.Ecrit(bytes.data(), bytes.size());
    // Encodes the damaged bytes again, so that the loader gets past the transforms and meets the
    // damage in the fields.
    const uint32_t size = again.nEncodeEtRembobine();
    return load(again.pContenu(), size);
  });
}

}  // namespace
