/*
 * Checks which lines of an address list become paths, and that a path survives being offered and
 * read back.
 */
#include "platform/transfer/data_object.h"

#include <gmock/gmock.h>

namespace platform {
namespace {

using namespace std::string_view_literals;

TEST(AddressList, NamesOnlyFilesOfThisComputer) {
  // The sv suffix keeps the closing zero byte in the text, so /last.png shows that one at the end
  // is dropped, whereas %00 inside a name loses the line.
  const auto list =
      "# a "
      "remark\r\nfile:///a%20b/caf%E9.jpg\r\nhttps://example.org/x.png\r\nfile://elsewhere.invalid/y.png\r\n"
      "file://localhost/c.png\nfile:/d.png\r\nfile:relative\r\nfile:///cut%00short\r\nfile:///last.png\0"sv;
  EXPECT_THAT(FilesInAddressList(list),
              testing::ElementsAre("/a b/caf\xE9.jpg", "/c.png", "/d.png", "/last.png"));
}

TEST(AddressList, AnOfferedFileComesBackWhateverItsName) {
  const std::filesystem::path file = "/a b/100% #1?\n\xE9.jpg";
  const TransferBytes bytes = OfferFile(file).render();
  EXPECT_THAT(FilesInAddressList(std::string(bytes.begin(), bytes.end())), testing::ElementsAre(file));
}

}  // namespace
}  // namespace platform
