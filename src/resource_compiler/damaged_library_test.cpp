/*
 * Compiles a small library in memory, damages it in many ways and checks how the reading side
 * responds. One test leaves the checksum as it was, so that damage shows there; another computes
 * it anew, so that damage gets past it to the code that reads the contents. The others check the
 * checksum itself and the error for a file that is empty or absent.
 */
#include <gmock/gmock.h>

#include "codes/foundation.h"
#include "codes/foundation/files.h"
#include "codes/foundation/resources.h"
#include "foundation/resources/records.h"
#include "foundation/resources/resources.h"
#include "resource_compiler/compiler.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace resource_compiler {
namespace {

using Bytes = std::vector<uint8_t>;
using testing::AnyOf;

// Has a list item, an error with both of its texts and a menu, so that the lookups below have
// something to find. The numbers are literal, as there are no constants.
Bytes SmallLibrary() {
  const Constants constants({});
  const Catalog catalog(
      {{"test.res", R"(text 9 2 "a"; error 5 { reason "b"; recovery "c" }; menu 1 "Title")"}}, constants);
  LibraryWriter library;
  Compile(catalog, library, library);
  return library.Bytes();
}

// Every cut, and every flipped bit.
std::vector<Bytes> DamagedCopies(const Bytes& whole) {
  // A library of n bytes gives 9n copies: n cut to lengths 0 to n - 1, and 8n with one bit
  // flipped. The undamaged one is not among them.
  std::vector<Bytes> copies;
  for (size_t at = 0; at < whole.size(); ++at) {
    copies.emplace_back(whole.begin(), whole.begin() + at);
    for (int bit = 0; bit < 8; ++bit) copies.emplace_back(whole)[at] ^= 1 << bit;
  }
  return copies;
}

TEST(DamagedLibrary, IsRefused) {
  const Bytes whole = SmallLibrary();
  // Shows that the undamaged library can be read; if every library were refused, the loop below
  // would pass without proving anything.
  ASSERT_EQ(ResourceLibrary(whole).Find(kMenuResource, 1).value().name, "Title");
  for (const Bytes& copy : DamagedCopies(whole)) {
    ASSERT_EQ(FailureCodeOf([&] { ResourceLibrary{copy}; }), kErrResourceDamaged);
  }
}

TEST(DamagedLibrary, IsKnownByTheUsualCrc) {
  const uint8_t digits[] = {'1', '2', '3', '4', '5', '6', '7', '8', '9'};
  // The well-known check value of CRC-32 for the digits 1 to 9.
  EXPECT_EQ(ResourceLibrary::Checksum(digits), 0xCBF43926);
}

TEST(DamagedLibrary, IsNotTrustedEvenWithARightChecksum) {
  // The signature and the checksum, four bytes each. They are written afresh for each damaged
  // body.
  constexpr int kHeaderSize = 8;
  const Bytes whole = SmallLibrary();
  for (const Bytes& body : DamagedCopies({whole.begin() + kHeaderSize, whole.end()})) {
    RecordWriter file;
    file.Write32(ResourceLibrary::kSignature);
    file.Write32(ResourceLibrary::Checksum(body));
    file.WriteBytes(body);
    const auto code = FailureCodeOf([&] {
      const ResourceOverlay overlay{ResourceLibrary(file.Bytes())};
      // Item 2 of list 9 and error 5 are in the library, list 10 and error 6 are not, so both
      // outcomes of a search run over damaged data.
      GetIndexedString({9, 2});
      GetIndexedString({10, 1});
      LookUpErrorText(5, kErrorTableReasons);
      LookUpErrorText(6, kErrorTableRecoveries);
    });
    // Damage may go unnoticed, for example in a letter of a text, but no other failure code may
    // come out.
    ASSERT_THAT(code, AnyOf(std::nullopt, kErrResourceDamaged));
  }
}

TEST(DamagedLibrary, OrAMissingOneIsNamed) {
  const TemporaryFolder folder;
  PutFile(folder / "empty.dll", {});
  for (const auto& [name, code] :
       {std::pair("empty.dll", kErrResourceDamaged), {"gone.dll", kErrFileNotFound}}) {
    const std::filesystem::path file = folder / name;
    const auto failure = Protect([&] { ResourceLibrary::Open(file); });
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->code, code);
    EXPECT_EQ(failure->detail, name);
  }
}

}  // namespace
}  // namespace resource_compiler
