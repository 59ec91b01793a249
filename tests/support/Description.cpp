/*
 * Writes description streams of any format and the archives that hold them, field by field in
 * stored order. In plain, each field has the version since which it exists, and the helpers leave
 * it out of older ones, so the order of the lines is the layout itself. Archive::bytes lays
 * versions one behind the other and computes sizes and offsets before it writes them.
 */
#include "support/Description.h"

std::string Project::plain(uint16_t format, uint16_t version) const {
  const bool old = format < 317;
  // Below 317 the format word is itself the version; from 317 on a version word of its own follows
  // it.
  const uint32_t v = old ? format : version;
  Image b;
  const auto text = [&](uint32_t since, const char* value) {
    if (v >= since) b.text(marked ? value : "");
  };
  const auto number = [&](uint32_t since, uint32_t value) {
    if (v >= since) b.u32(marked ? value : 0);
  };
  // Old formats hold the content bare, newer ones put its size in front.
  const auto section = [&](const Image& content) {
    if (old)
      b.append(content);
    else
      b.block(content);
  };
  const auto files = [&] {
    b.u32(2);
    for (const char* file : {"T:\\one.txt", "T:\\two.txt"}) {
      b.text(file);
      if (v == 275) b.u32(372);
    }
  };

  b.u16(format);
  if (old) {
    b.u32(1).text("Old").text("T:\\App\\Old.kvw").u32(2).u32(0);
    number(6, 61);
    if (v >= 11) b.u64(11);
    number(13, 0);
    if (v >= 272) b.u64(2720).u32(2721);
    files();
    b.text("T:\\App").text("..\\Data\\Base.kva");
  } else {
    b.u16(version).append(entries);
    b.text("T:\\App").u32(7);
    // A section given by the test is written as it is, even for versions below 336 that otherwise
    // have none.
    if (!paths.empty()) {
      b.append(paths);
    } else if (v >= 336) {
      Image paths;
      paths.text("..\\Data\\Base.kva").text("text2").text("text3");
      if (v >= 339) paths.append(linked);
      if (v >= 343) paths.u64(11);
      b.block(paths);
    }
    files();
    if (v < 336) b.text("..\\Data\\Base.kva");
  }
  b.text("Main").text("My.App").text("A").text("B");
  if (v >= 7) b.u32(21).u32(1).u32(5).text("numbered");
  // From 336 on this text, text3 and the path of the base stand in the section of the paths
  // instead.
  if (v < 336) text(8, "text2");
  text(9, "E");
  number(9, 24);
  if (v < 336) text(13, "text3");
  number(15, 0);  // read as 1
  number(16, 27), text(16, "TXW1"), text(16, "TXW2");
  if (v >= 18) b.u32(2).text("z").text("a");
  text(257, "key");
  if (v >= 258) b.u32(2).u32(31).text("keyed").u32(32).text("");
  if (v >= 259) b.append(references);
  text(272, "");  // no code element: the first window must exist
  number(273, 341), number(273, 342);
  text(274, "code");
  number(275, 361), number(275, 362);
  number(276, 371), number(276, 372);
  text(277, "Page");
  if (v >= 278) b.u32(2).u32(391).u32(392);
  number(279, 40);
  if (v >= 280) {
    b.u32(1);
    section(Image().text("x").text("x").text("x"));
  }
  number(282, 421), number(283, 422), number(284, 423);
  number(285, 431), number(286, 432);
  text(287, "display1");
  number(288, 45);
  text(289, "display2"), text(316, "display3");
  if (v >= 290) b.u32(marked ? 47 : 1);
  text(291, "server");
  number(292, 49);
  text(311, "TXW3"), text(312, "TXW4"), text(313, "TXW5"), text(314, "TXW6"), text(315, "TXW7");
  if (v >= 293) b.append(regional);
  number(294, 52);
  if (v >= 295) {
    Image group, presentation;
    group.u32(1).u32(2).u32(3).u32(4);
    if (v >= 320) group.u32(5).u32(6);
    for (const uint32_t since : {295, 296}) {
      if (v < since) continue;
      if (old)
        presentation.append(group);
      else
        presentation.block(group);
    }
    if (v >= 297) presentation.u32(531).u32(532);
    if (v >= 304) presentation.u32(2).u32(534).u32(535);
    section(presentation);
  }
  number(305, 541), number(306, 542);
  number(307, 551), number(308, 552);
  number(309, 56);
  if (v >= 310) b.u32(1).text("couple").u32(57);
  number(319, 58);
  number(321, 0);
  text(322, "G"), text(322, "H");
  text(323, "I");
  number(324, 621), text(324, "second"), number(324, 622), number(324, 623);
  if (v == 345) b.text("base");
  number(325, 64);
  number(326, 65);
  number(327, 66);
  text(328, "J"), text(328, "K");
  number(337, 68);
  if (v >= 338) b.block(records);
  // Four lists in a row, one since 340 and three since 341, each a length of 2 and two characters
  // without a closing zero.
  for (const uint32_t since : {340, 341, 341, 341}) {
    if (v >= since) b.u32(2).append(since == 340 ? "d0" : "dp");
  }
  text(352, "base");
  // This size counts the content alone, unlike block, which adds its own four bytes: 100 bytes
  // give 100 here and 104 there.
  if (v >= 353) b.u32(screen.size()).append(screen);
  if (v >= 354) b.block(Image().u32(2).u32(74).text("section"));
  number(355, 75);
  return b;
}

std::string Archive::bytes(const std::vector<Version>& versions, uint32_t type) {
  Image archive;
  archive.u32(0x565242).u32(20).u32(type).u32(0x00100000).u32(0).u32(1);
  for (const Version& version : versions) {
    const uint32_t major = version.number >> 16;
    const bool stamped = major >= 3 || version.number & 0xFFFF;
    // The fixed fields take 8 + 4 + 4 + 8 + 8 = 32 bytes, and the stamp adds 4 + 21 to make 57.
    const size_t start = archive.size(), table = stamped ? 57 : 32, count = version.sections.size();
    // Each section has a flag byte and a four-byte size in the table, and above major 9 eight
    // bytes more. With two sections 0xB0000 gives 57 + 4 + 26 = 87.
    const size_t header = table + 4 + count * (major > 9 ? 13 : 5);
    size_t end = header;
    for (const Section& section : version.sections) end += section.content.size();

    Image b;
    b.u64(0).u32(header - 8).u32(version.number).u64(major == 1 ? 999 : table);
    b.u64(version.files.empty() ? 0 : end);
    // The length is passed because the bytes contain zeros, at which a plain string would end.
    if (stamped)
      b.u32(0xA8000).append(
          "\x10\0\0\0\x48\0\0\0\0\0"
          "01F160036b",
          21);
    b.u32(count);
    for (const Section& section : version.sections) b.number(section.flags).u32(section.content.size());
    if (major > 9) b.append(count * 8, 'u');
    for (const Section& section : version.sections) b.append(section.content);

    // Places count from the start of the file part: 8 bytes of head, then 277 per file, made of
    // two u64 and a name of 261.
    size_t place = 8 + 277 * version.files.size();
    if (!version.files.empty()) b.u32(0).u32(version.files.size());
    for (const auto& [name, content] : version.files) {
      std::string padded = name;
      padded.resize(261);
      // A file right behind the directory gets 0 as its place. Two files, the first of 10 bytes,
      // give 0 and 562 + 10 = 572.
      b.u64(place == 8 + 277 * version.files.size() ? 0 : place).u64(0).append(padded);
      place += content.size();
    }
    for (const auto& [name, content] : version.files) b.append(content);

    if (&version != &versions.back()) {
      // The next version begins at start + b.size(), and the link points 8 bytes further, behind
      // that version's own link. A first version of 100 bytes gets 24 + 100 + 8 = 132; the last
      // one keeps 0.
      const uint64_t link = start + b.size() + 8;
      memcpy(b.data(), &link, sizeof link);
    }
    archive.append(b);
  }
  return archive;
}
