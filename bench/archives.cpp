// An archive of 50,000 elements: opened, searched, and read whole beside the plain file.

#include <chrono>
#include <cstdio>
#include <string>
#include <vector>

#include "foundation/streams/FileStream.h"
#include "foundation/streams/paths/Fichiers.h"
#include "project/archives/KVL.h"

namespace {

// Saves two archives with the same names but ten times the data in the second, and compares the
// time to open each. In each of three rounds the large one is also searched for every name and
// read element by element, then its file is read in plain chunks. A step that fails throws through
// must, so a printed line stands for work done in full.
constexpr uint32_t kElements = 50'000;

template <class Action>
double seconds(Action action) {
  const auto start = std::chrono::steady_clock::now();
  action();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void must(bool done) {
  if (!done) throw std::runtime_error("archive");
}

std::string name(uint32_t i) {
  // The modulus is prime and larger than kElements, so no two elements share a name: 1 gives 7919,
  // and 127 gives 1,005,713 - 1,000,003 = 5710.
  return "Fenêtre_" + std::to_string(i * 7919u % 1'000'003);
}

/// Saves elements whose sizes differ around a mean.
std::string save(uint32_t mean_size) {
  std::string path, content(2 * mean_size, 'x');
  must(bCreeNomFichierTemp(path, "BEN"));
  CKVL archive;
  must(archive.bCree());
  for (uint32_t i = 0; i < kElements; ++i) {
    const std::string element = name(i), source = "C:\\Projet\\sources\\" + element + ".kvw";
    // From half the mean to just under one and a half times it, which always fits into content:
    // for a mean of 400, element 13 gets 200 + 403 % 400 = 203 bytes.
    const uint32_t size = mean_size / 2 + i * 31u % mean_size;
    must(archive.bAjoutePartie({element.c_str(), 2, source.c_str(), nullptr, 1}, content.data(), size));
  }
  must(archive.bEnregistre(path.c_str()));
  return path;
}

double open(const std::string& path) {
  // The archive is destroyed inside the action, so closing it counts too.
  return seconds([&] {
    CKVL archive;
    must(archive.bOuvrePosition(path.c_str(), 0));
  });
}

}  // namespace

int main() {
  const std::string small = save(400), large = save(4000);
  for (int round = 0; round < 3; ++round) {
    const double open_small = open(small), open_large = open(large);

    CKVL archive;
    must(archive.bOuvrePosition(large.c_str(), 0));
    std::vector<std::string> names;
    // 17 and kElements have no common factor, so each name comes up exactly once, but out of the
    // order of saving.
    for (uint32_t i = 0; i < kElements; ++i) names.push_back(name(i * 17 % kElements));
    uint32_t found = 0;
    const double find = seconds([&] {
      for (const std::string& element : names)
        found += archive.pclChercheElement(element.c_str(), nullptr) != nullptr;
    });
    must(found == kElements);

    uint64_t bytes = 0;
    CXBlocMemoire block;
    const double read = seconds([&] {
      for (uint32_t i = 0; i < kElements; ++i) {
        must(archive.bLitPartie(archive.pclGetElement(i), 0, &block));
        bytes += block.nTaille();
      }
    });
    CXFileStream file;
    std::vector<char> chunk(65536);
    must(file.bOuvre(large.c_str(), platform::kRead, platform::kShareRead, platform::kOpenExisting, 0,
                     nullptr));
    const double plain = seconds([&] {
      // count starts at 1 only to enter the loop; the read that gives 0 bytes ends it.
      for (uint32_t count = 1; count;) must(file.bLit(chunk.data(), chunk.size(), &count));
    });
    printf(
        "open %.0f ms, with ten times the data %.0f ms; find %.2f us; read %.0f MB: %.0f MB/s, plain file "
        "%.0f "
        "MB/s\n",
        1e3 * open_small, 1e3 * open_large, 1e6 * find / kElements, bytes / 1e6, bytes / 1e6 / read,
        bytes / 1e6 / plain);
  }
  bSupprimeFichier(small.c_str());
  bSupprimeFichier(large.c_str());
}
