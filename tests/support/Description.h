#pragma once

#include <string>

#include "foundation/serialisation/SerialBuffer.h"
#include "project/Cles.h"
#include "support/Archives.h"
#include "project/description/DescriptionProjet.h"

// Description streams as the environment writes them.

/// The bytes of a stream in the making.
struct Image : std::string {
  template <class T>
  Image& number(T value) {
    append(reinterpret_cast<const char*>(&value), sizeof value);
    return *this;
  }
  Image& u16(uint16_t value) { return number(value); }
  Image& u32(uint32_t value) { return number(value); }
  Image& u64(uint64_t value) { return number(value); }
  Image& text(std::string_view value) {
    append(value) += '\0';
    return *this;
  }
  Image& block(const Image& content) {
    u32(content.size() + 4).append(content);
    return *this;
  }
};

/// Compressed and scrambled behind the format word, as from word 15 on.
inline std::string Encoded(const std::string& plain) {
  CXSerialBuffer buffer(plain.data(), plain.size());
  buffer.SetDebutTransforme(2);
  buffer.SetCompression(true);
  buffer.SetCle(kszCleDescription);
  buffer.Encode();
  return {reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()};
}

inline Image Entry(const char* name, const char* path, uint32_t kind, uint32_t identifier = 7,
                   uint32_t configured = 1, uint32_t dynamic = 0) {
  Image first, second;
  first.text(path).u32(kind).u32(0).u32(0).u64(identifier).u32(3).text("x").u64(99).text("x").text("x");
  first.u32(1).text(name);
  second.u32(1).u32(dynamic).u32(configured).u32(0xFFFFFFFF).u32(2).text("b").text("a").text("text").u64(98);
  return Image().block(Image().text(name).u32(3).block(first).block(second));
}

inline Image List(std::initializer_list<Image> items) {
  Image list;
  list.u32(items.size());
  for (const Image& item : items) list.append(item);
  return list;
}

/// A linked project inside the stream of its owner.
inline Image Linked(const char* name, const Image& entries, const Image& linked = List({})) {
  Image bytes, paths;
  bytes.u16(317).u16(355).append(entries);
  bytes.text("..\\Lib").u32(1);
  paths.text("").text("").text("").append(linked);
  bytes.block(paths.u64(5));
  return bytes.block(Image().text(name).u32(8));
}

inline Image Reference(const char* file, const char* name) {
  Image reference;
  reference.text(file).text(name).text("").u32(1).u32(2).text("path").u64(3).u32(4).text("extra");
  return Image().block(reference.u32(5).u32(6).text("extra 2"));
}

/// Regional settings of a nation, with day names of their own.
inline Image Regional(uint32_t nation, uint32_t version, uint32_t value4 = 0) {
  Image record, number, currency, texts;
  record.u32(version).u32(nation).u32(11).u32(12).u32(1).u32(2).u32(3).u32(value4).u32(5);
  number.u32(1).u32(3).u32(1).u32(2).text(",").text(" ").text("-");
  currency.u32(9).u32(1).u32(3).u32(8).u32(3).u32(2).text(",").text(".").text("EUR");
  texts.u32(1).text("item").text("L3").text("L1").text("L2");
  record.block(number).block(currency).block(texts);
  record.u32(0xFFFFFFFF).u32(1).text("first").u32(1).text("second").text("AAAA-MM-JJ").text("L4");
  if (version >= 2) record.u32(0).u32(21).text("Mo;Tu;We;Th;Fr;Sa;Su").text("Jan;Feb");
  if (version >= 3) record.text("units");
  if (version >= 4) record.block(Image().u32(1).text("passed over").text("further"));
  if (version >= 5) record.u64(55);
  return Image().block(record);
}

/// A screen template of 480 x 640 points with the values 1 to 8, or a density of 320 and the values 4 and 5.
inline Image Screen(uint32_t kind, uint32_t version, uint32_t common_version = 2) {
  Image screen, common, own;
  common.u32(common_version).text("phone").u32(kind).u32(9).u32(20);
  common.u32(480).u32(640).text("C:\\skins\\phone.gif");
  if (common_version >= 1) common.u32(30).u32(0x112233).u32(0x445566);
  if (common_version >= 2) common.u64(77);
  own.u32(version);
  if (kind == 1) {
    own.u32(1).u32(2).u32(3).u32(4).u32(6).u32(7).u32(8);
    if (version >= 1) own.u32(5);
  } else {
    if (version >= (kind == 2 ? 3u : 4u)) own.u32(320);
    if (kind == 3 && version >= 5) own.u32(4).u32(5);
  }
  return screen.u32(kind).block(common).block(own);
}

/// What a description tells beside its plain fields.
struct Project {
  Image entries = List({});
  Image linked = List({});   // in the section of the paths
  Image paths;               // this whole section, when it isn't the usual one
  Image records = List({});  // of linked projects
  Image references = List({});
  Image regional = List({});
  Image screen;
  bool marked = true;  // texts are their own names, numbers tell the place of their field; else plain ones

  /// The stream in plain form.
  std::string plain(uint16_t format, uint16_t version) const;
  std::string stream(uint16_t format = 317, uint16_t version = 355) const {
    const std::string bytes = plain(format, version);
    return format < 15 ? bytes : Encoded(bytes);
  }
};

inline bool Load(CDescriptionProjet& project, const std::string& stream, uint32_t* version = nullptr,
                 CXError* error = nullptr) {
  return project.bLit(CXSerialBuffer(stream.data(), stream.size()), version, error, "App");
}

/// A project archive: its versions, the newest first, with their sections and embedded files.
struct Archive {
  struct Section {
    uint8_t flags;
    Image content;
  };
  struct Version {
    std::vector<Section> sections;
    uint32_t number = 0xB0000;
    std::vector<std::pair<const char*, std::string>> files = {};
  };
  static std::string bytes(const std::vector<Version>& versions, uint32_t type = 1);
};
