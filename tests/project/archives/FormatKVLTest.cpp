/*
 * Checks the archive format from both sides: archives are put together byte by byte for many
 * versions and opened from memory, and one is written by the code and read back. `Index` builds
 * the element records, `Archive` wraps them with header and data, and `Open` hands the bytes to
 * `CKVL`. The other tests feed in places, counts and damaged bytes that do not fit, where reading
 * has to fail with an error and leave the caller's block as it was.
 */
#include <algorithm>

#include "foundation/streams/MemStream.h"
#include "project/Cles.h"
#include "support/Archives.h"
#include "project/archives/LanguesRepli.h"
#include "project/archives/ReferencesComposants.h"
#include "support/Damage.h"
#include "support/Sandbox.h"

using namespace std::string_literals;

namespace {

/// Builds stored bytes.
struct Record : std::string {
  // Copies the value as it lies in memory, so the bytes have the order of the machine.
  Record& u32(uint32_t value) { return append(&value, 4); }
  Record& u64(uint64_t value) { return append(&value, 8); }
  Record& sz(const char* text) { return append(text, strlen(text) + 1); }
  Record& bytes(const std::string& content) { return append(content.data(), content.size()); }
  // Hides the `append` of `std::string` so that calls can be chained as a `Record`.
  Record& append(const void* content, size_t size) {
    std::string::append(static_cast<const char*>(content), size);
    return *this;
  }
};

// Always compresses. The key is used for header and index blocks, while the contents of parts are
// encoded without it.
std::string Encoded(const std::string& content, bool scrambled = true) {
  CXSerialBuffer buffer(content.data(), content.size());
  buffer.SetCompression(true);
  if (scrambled) buffer.SetCle(kszCleArchive);
  // This call does the encoding, so it must come before `pContenu` is read.
  const uint32_t size = buffer.nEncodeEtRembobine();
  return {reinterpret_cast<const char*>(buffer.pContenu()), size};
}

struct Layout {
  uint32_t version = 601;
  uint32_t flags = 0;
  std::string header = "";  // its block, not encoded yet; empty: none
  std::string index = "";
  std::string data = "";
};

std::string Archive(const Layout& a) {
  const std::string header = a.header.empty() ? "" : Encoded(a.header);
  // Up to version 6 the index is stored as it is, so tests that set its fields directly use such a
  // version.
  const std::string index = a.version > 6 ? Encoded(a.index) : a.index;
  Record file;
  // The fixed start is 4 + 4 + 4 + 8 = 20 bytes long, the number in its second field. The `s`
  // suffix keeps the zero bytes, at which a plain literal would end.
  file.bytes("BRV\0"s).u32(20).u32(0xD0001).bytes("\0\0\x10\0\0\0\0\0"s);
  file.u32(a.version).u32(a.flags).u32(header.size()).bytes(header);
  // The size of the data comes before the index, although the data themselves come last.
  file.u64(a.data.size()).u32(index.size()).bytes(index);
  if (a.version >= 30) file.u32(3).bytes("???");
  if (a.version < 302) file.bytes(std::string(14, '?'));
  return file.bytes(a.data);
}

/// One element with all fields that a version has; its French part lies behind 4 other bytes.
std::string Index(uint32_t version, uint32_t part_size) {
  Record element, index;
  element.sz("Élément").sz("C:\\a\\Element.kvw");
  if (version == 2) {
    element.u32(part_size).u64(4).u32(2);
  } else {
    // From version 5 on the element itself carries the mark for compression, 0x80. Versions 3 and
    // 4 have it in the flags of the file.
    element.u32(2).u32(version > 4 ? 0x80 : 0).u32(1).u32(kFrench).u64(4).u32(part_size);
    if (version > 3) element.u64(0x1122334455).u32(1).u32(kEnglish).u64(0).u32(4);
    if (version > 5) element.u64(1).u32(2);
    if (version > 7) element.u64(2).u32(1);
    if (version >= 201) element.u32(88);
    // Here the size comes before the place, unlike in the fields above.
    if (version >= 202) element.u32(3).u64(0);
    if (version >= 401) element.sz("");
  }
  index.u32(1);
  // The length counts its own 4 bytes and the 2 unknown bytes at the end, which a reader has to
  // skip.
  if (version >= 30) index.u32(element.size() + 4 + 2);
  index.bytes(element);
  return version >= 30 ? index.bytes("++") : index;  // fields of a later writer
}

/// Opens bytes where they lie.
bool Open(CKVL& archive, std::string_view bytes, uint64_t start = 0) {
  auto* const stream = new CXMemStream;
  stream->bAttache(const_cast<char*>(bytes.data()), bytes.size());
  CXError& error = *archive.pclGetErreur();
  error.Vide();
  return archive.bOuvreFlux(*stream, start, error);
}

TEST(ArchiveFormat, OldVersionsAreRead) {
  const std::string text = "a text a text a text a text a text";
  for (const uint32_t version :
       {2, 3, 4, 5, 6, 7, 8, 29, 30, 200, 201, 202, 301, 302, 400, 401, 601, 999999}) {
    SCOPED_TRACE(version);
    // The versions in the list lie on both sides of the format's changes. Version 2 knows neither
    // compression nor languages, so its part is stored plainly and found under language 0.
    const bool compressed = version > 2;
    const std::string part = compressed ? Encoded(text, false) : text;
    const std::string bytes = Archive({.version = version,
                                       .flags = compressed && version <= 4 ? 1u : 0u,
                                       .index = Index(version, part.size()),
                                       .data = "data" + part});
    CKVL archive;
    ASSERT_TRUE(Open(archive, bytes)) << archive.pclGetErreur()->m_pszMessage;
    STElementKVL* const element = archive.pclChercheElement("element", nullptr);
    // The lookup has to match `Élément` although case and accents differ.
    ASSERT_TRUE(element);
    EXPECT_EQ(Read(archive, "Élément", version == 2 ? 0 : kFrench), text);
    EXPECT_EQ(Read(archive, "Élément", version == 2 ? kFrench : 0), "-no language");
    EXPECT_EQ(element->nIdentifiant, version > 3 ? 0x1122334455 : kSansIdentifiant);
    CXBlocMemoire block;
    EXPECT_EQ(archive.bLitAnnexe(element, 0, &block), version > 3);
    EXPECT_EQ(Bytes(block), version > 3 ? "data" : "");
    ASSERT_TRUE(archive.bLitCode(element, &block));
    EXPECT_EQ(Bytes(block), version > 5 ? "at" : "");
    ASSERT_TRUE(archive.bLitExtra1(element, &block));
    EXPECT_EQ(Bytes(block), version > 7 ? "t" : "");
    ASSERT_TRUE(archive.bLitExtra2(element, &block));
    EXPECT_EQ(Bytes(block), version >= 202 ? "dat" : "");
    EXPECT_EQ(element->nMot, version >= 201 ? 88u : 0u);
  }
}

/// A header block up to the lowest reader version, and a little more.
std::string Header(uint32_t required) {
  // Just the third number varies; it is the lowest version that a reader must have.
  return Record().bytes(std::string(5, '\0')).u32(0).u32(0).u32(required).sz("six").sz("seven");
}

TEST(ArchiveFormat, RefusesWhatItCannotRead) {
  const std::string index = Index(601, 0);
  // The flag 0x800000 is refused when the archive starts at 0 and accepted when it starts at 5,
  // behind other bytes. A required version of 601 passes and 602 does not.
  const struct {
    Layout archive;
    uint64_t start;
    uint32_t error;
  } cases[] = {
      {{.version = 1, .index = index}, 0, 1108},
      {{.version = 1000000, .index = index}, 0, 1111},
      {{.flags = 0x800000, .index = index}, 0, 1158},
      {{.flags = 0x800000, .index = index}, 5, 0},
      {{.header = Header(601), .index = index}, 0, 0},
      {{.header = Header(602), .index = index}, 0, 1107},
      {{.version = 9, .header = Header(602), .index = Index(9, 0)}, 0, 0},  // too old to say so
  };
  for (const auto& c : cases) {
    const std::string bytes = std::string(c.start, '?') + Archive(c.archive);
    CKVL archive;
    EXPECT_EQ(Open(archive, bytes, c.start), c.error == 0);
    EXPECT_EQ(archive.pclGetErreur()->m_nErreur, c.error);
  }
  CKVL archive;
  EXPECT_FALSE(Open(archive, Archive({.flags = 0x800000, .index = index})));
  EXPECT_STREQ(archive.pclGetErreur()->m_pszInfoDev, "KVL_ERR=1");
}

TEST(ArchiveFormat, PlacesAndCountsStayInTheFile) {
  // Version 3 without flags leaves index and part unencoded, so the numbers reach the reader as
  // they are given here. The data are 10 bytes long.
  const auto archive = [](uint64_t place, uint32_t size, uint32_t parts = 1, uint32_t elements = 1) {
    Record index;
    index.u32(elements).sz("E").sz("").u32(2).u32(0).u32(parts).u32(kFrench).u64(place).u32(size);
    return Archive({.version = 3, .index = index, .data = "0123456789"});
  };
  const struct {
    int64_t place;
    uint32_t size;
    // 5 + 6 ends one byte behind the data. -5 with 8 would end at 3, which looks valid if just the
    // end is checked, and 3 + 0xFFFFFFFF wraps to 2 in 32 bits.
    const char* content;  // null: refused
  } places[] = {{0, 10, "0123456789"}, {5, 5, "56789"},  {5, 6, nullptr},         {10, 1, nullptr},
                {-5, 5, nullptr},      {-5, 8, nullptr}, {INT64_MIN, 1, nullptr}, {3, 0xFFFFFFFF, nullptr}};
  for (const auto& p : places) {
    const std::string bytes = archive(p.place, p.size);
    CKVL opened;
    // A bad place does not keep the archive from opening; it shows when the part is read.
    ASSERT_TRUE(Open(opened, bytes));
    EXPECT_EQ(Read(opened, "E", kFrench), p.content ? p.content : "-Erreur de lecture du fichier ''.")
        << p.place << ' ' << p.size;
  }
  // Counts beyond what the index holds are found on opening, including the largest number, which
  // must not lead to a huge allocation or loop.
  for (const auto& [parts, elements] : {std::pair{2u, 1u}, {~0u, 1u}, {1u, 2u}, {1u, ~0u}}) {
    const std::string bytes = archive(0, 10, parts, elements);
    CKVL refused;
    EXPECT_FALSE(Open(refused, bytes));
    EXPECT_EQ(refused.pclGetErreur()->m_nErreur, 1111u);
  }
}

TEST(ArchiveFormat, TheHeaderComesBack) {
  CKVL made, archive;
  ASSERT_TRUE(made.bCree(0x2000021));
  SEnteteKVL& header = made.Entete();
  // The texts are numbered from 1, and `TK_NOMBRE` is itself a valid index.
  for (int i = 1; i <= TK_NOMBRE; ++i) header.tabTextes[i].Formate("text %d", i);
  // The zero inside the block shows that blocks are kept by length and not as C strings.
  const std::string blocks[] = {"first\0block"s, ""};
  header.tabBlocs[0] = blocks[0];
  header.guid = {1, 2, 3, {4, 5, 6, 7, 8, 9, 10, 11}};
  header.nMot1 = 11, header.nNiveauPatch = 12, header.nMineure = 13, header.nDrapeaux2 = 3;
  header.nMot6 = 14, header.nMot7 = 15;
  header.tabValeurs = {21, 22};
  ASSERT_TRUE(made.bEcritBlocGlobalA("A block", 7));
  ASSERT_TRUE(made.bEnregistre("T:\\header.kvl"));
  EXPECT_EQ(ReadFile("T:\\header.kvl")[15], 13);
  ASSERT_TRUE(archive.bOuvrePosition("T:\\header.kvl", 0));
  SEnteteKVL& read = archive.Entete();
  for (int i = 1; i <= TK_NOMBRE; ++i) EXPECT_STREQ(read.tabTextes[i].psz(), header.tabTextes[i].psz());
  EXPECT_EQ(read.tabBlocs[0], blocks[0]);
  EXPECT_EQ(read.guid, header.guid);
  EXPECT_EQ(read.tabValeurs, header.tabValeurs);
  // The test never sets this one; it has to come back as the writer made it.
  EXPECT_EQ(read.nIdentifiant, header.nIdentifiant);
  EXPECT_EQ(read.blocA.nTaille, 7u);
  const uint32_t words[] = {read.nVersion,   read.nDrapeaux,    read.nVersionRequise,
                            read.nMot1,      read.nNiveauPatch, read.nMineure,
                            read.nDrapeaux2, read.nMot6,        read.nMot7};
  EXPECT_THAT(words, testing::ElementsAre(601, 0x2000021, 600, 11, 12, 13, 3, 14, 15));
  // An archive without elements is valid.
  EXPECT_EQ(archive.nGetNombre(), 0u);
}

TEST(ArchiveFormat, LanguagesThatStandIn) {
  const struct {
    uint32_t language;
    std::vector<int> others;
  } cases[] = {{0, {}},        {1, {2, 4}},      {2, {4}},         {3, {2, 4}},  {4, {2}},
               {6, {1, 4, 2}}, {14, {15, 2, 4}}, {35, {34, 2, 4}}, {53, {2, 4}}, {54, {}}};
  for (const auto& c : cases) {
    const auto others = LanguesRepli(c.language);
    EXPECT_EQ(std::vector<int>(others.begin(), others.end()), c.others) << c.language;
  }
}

/// Reads everything that an archive offers.
void ReadAll(CKVL& archive) {
  CXBlocMemoire block;
  CXError error;
  std::vector<STReferenceComposant> references;
  (void)bLitListeComposants(references, archive.Entete().tabBlocs[1]);
  archive.bLitBlocGlobal(block, error);
  // The limits of 100 elements and 10 parts keep a damaged but accepted count from making the test
  // run for very long.
  for (uint32_t i = 0; i < std::min(archive.nGetNombre(), 100u); ++i) {
    STElementKVL* const element = archive.pclGetElement(i);
    archive.pclChercheElement(element->pszNom, element->pszNomPhysique);
    archive.pclChercheElement(nullptr, element->pszNomPhysique);
    for (uint32_t part = 0; part < std::min<uint32_t>(element->tabParties.size(), 10); ++part) {
      error.Vide();
      // A read that fails must report an error and leave the block with its earlier content.
      const std::string before = Bytes(block);
      if (archive.bLitPartie(*element, part, block, error)) continue;
      ASSERT_TRUE(error.bErreur());
      ASSERT_EQ(Bytes(block), before);
    }
    archive.bLitAnnexe(*element, 0, block, error);
    archive.bLitCode(element, &block);
    archive.bLitExtra1(element, &block);
    archive.bLitExtra2(element, &block);
  }
}

bool OpensAndReads(std::string_view bytes) {
  CKVL archive;
  const bool open = Open(archive, bytes);
  // Opening either succeeds without an error or fails with one.
  EXPECT_NE(open, archive.pclGetErreur()->bErreur());
  // Kept before `ReadAll`, which works on the same archive.
  const uint32_t error = archive.pclGetErreur()->m_nErreur;
  if (open) ReadAll(archive);
  return open || error == 1111;  // a damaged index
}

TEST(ArchiveFormat, SurvivesAnyInput) {
  const std::string part = Encoded(std::string(500, 'a'), false);
  Record index;
  index.u32(3);
  // `substr(4)` cuts off the count of each index, as one count of 3 stands before them all. The
  // sizes shrink by 0, 1 and 2, so two of the parts end too early. Version 6 keeps the index
  // unencoded, where damage hits the fields themselves.
  for (int i = 0; i < 3; ++i) index.bytes(Index(6, part.size() - i).substr(4));
  const std::string archive = Archive({.version = 6, .index = index, .data = "data" + part});
  support::damage(archive, 32, OpensAndReads);
}

// Damage to encoded bytes hardly ever decodes: here it lies in what they hold.
TEST(ArchiveFormat, SurvivesDamageBehindItsEncoding) {
  const std::string index = Index(601, 5);
  support::damage(index + Header(600), 4, [&](std::string_view bytes) {
    // Damage may shorten the bytes to less than the index, and then the header block is simply
    // empty.
    const size_t split = std::min(bytes.size(), index.size());
    CKVL archive;
    CIndexKVL elements;
    SEnteteKVL header;
    CXSerialBuffer block(bytes.data() + split, bytes.size() - split);
    // What the header yields does not matter; reading it just has to end properly.
    header.LitBloc(block);
    return elements.bLit(std::make_unique<CXSerialBuffer>(bytes.data(), split), 601, archive, false);
  });
}

TEST(ArchiveFormat, ComponentReferences) {
  Record entry, list;
  entry.sz("Component").sz("Lib.kvl").sz("1.2").u32(5).u32(6).u64(0).sz("0102030405060708090A0B0C0D0E0F10");
  list.u32(3).u32(2);
  // As in the index, the length counts itself and the 3 unknown bytes behind the entry.
  for (int i = 0; i < 2; ++i) list.u32(entry.size() + 4 + 3).bytes(entry).bytes("+++");
  std::vector<STReferenceComposant> references(1);
  ASSERT_TRUE(bLitListeComposants(references, list));
  // The list is appended: one entry was there before and two were read.
  ASSERT_EQ(references.size(), 3u);
  const STReferenceComposant& last = references[2];
  EXPECT_STREQ(last.szNom.psz(), "Component");
  EXPECT_STREQ(last.szChemin.psz(), "Lib.kvl");
  EXPECT_STREQ(last.szVersionRequise.psz(), "1.2");
  EXPECT_EQ(last.nSurDemande, 5u);
  EXPECT_EQ(last.nDrapeaux, 6u);
  EXPECT_EQ(last.guid.nData1, 0x01020304u);

  // An empty block is a valid list that adds nothing.
  ASSERT_TRUE(bLitListeComposants(references, ""));
  // Byte 4 is the lowest byte of the number of entries, which turns from 2 into 9. The failed read
  // must not leave the entries it had already read, so the size stays 3.
  list[4] = 9;  // more entries than there are
  EXPECT_FALSE(bLitListeComposants(references, list));
  EXPECT_EQ(references.size(), 3u);
}

}  // namespace
