/*
 * Checks the streams, the writer and the reader against each other and against bytes written out
 * by hand. The file stream runs in step with a vector stream through random calls, and must agree
 * with it after each one. The other tests write or lay out a few bytes, read them back, and look
 * at the edges: padding, fields that are too short, and lengths that exceed the data.
 */
#include <gmock/gmock.h>

#include <random>

#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/streams/file_stream.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

using Bytes = std::vector<uint8_t>;

TEST(FileStreamTest, BehavesLikeAVectorUnderAnyMixOfCalls) {
  const TemporaryFolder folder;
  TDiskFile file = TDiskFile::NewScratchFile(folder.Path());
  TBufferedFileStream stream(file);
  Bytes modelBytes;
  THandleStream model(modelBytes);

  // The fixed seed repeats the same steps in each run, so a reported step can be found again.
  std::mt19937 random(1);
  for (int step = 0; step < 1500; ++step) {
    if (random() % 4 == 0) {
      // Steps of -100 to 99 often stay within the window; the far jumps leave it and may lie
      // beyond the end.
      const int64_t nearby = std::max<int64_t>(model.GetPosition() + random() % 200 - 100, 0);
      model.SetPosition(random() % 2 ? nearby : random() % 300'000);
      stream.SetPosition(model.GetPosition());
    }
    // One draw in eight allows up to 99999 bytes, enough to go past the window of 65536. The step
    // number as the filling shows which write a wrong byte came from.
    Bytes bytes(random() % (random() % 8 == 0 ? 100'000 : 100), static_cast<uint8_t>(step));
    if (random() % 2) {
      model.WriteBytes(bytes);
      stream.WriteBytes(bytes);
    } else {
      // Both buffers start out alike, so they must also be alike after a read that fails in both
      // streams.
      Bytes expected = bytes;
      ASSERT_EQ(FailureCodeOf([&] { stream.ReadBytes(bytes); }),
                FailureCodeOf([&] { model.ReadBytes(expected); }));
      ASSERT_EQ(bytes, expected) << "step " << step;
    }
    ASSERT_EQ(stream.GetLength(), model.GetLength());
  }

  // Without this the last writes could still be in the window, and the file would lack them.
  stream.Flush();
  EXPECT_EQ(TByteReader(file).ReadBytes(file.GetDataSize()), modelBytes);
}

TEST(ByteWriterTest, WritesWhatTheReaderReadsInEitherOrder) {
  // The values take 2 + 4 + 8 + 1 = 15 bytes, so the first padding adds one zero and the second
  // adds nothing. The short -2 has the bits 0xFFFE.
  const std::pair<ByteOrder, Bytes> cases[] = {
      {ByteOrder::kBigEndian, {0xFF, 0xFE, 1, 2, 3, 4, 0, 1, 0, 2, 0, 3, 0, 4, 1, 0}},
      {ByteOrder::kLittleEndian, {0xFE, 0xFF, 4, 3, 2, 1, 1, 0, 2, 0, 3, 0, 4, 0, 1, 0}},
  };
  for (const auto& [order, expected] : cases) {
    Bytes bytes;
    TByteWriter writer(bytes, order);
    writer.WriteShort(-2);
    writer.WriteLong(0x01020304);
    writer.WriteShortRect({1, 2, 3, 4});
    writer.WriteBoolean(true);
    writer.PadToMultipleOf(4);
    writer.PadToMultipleOf(4);
    EXPECT_EQ(bytes, expected);

    TByteReader reader(expected, order);
    // The stored -2 lies below the range and comes back as its lower bound.
    EXPECT_EQ(reader.ReadPinnedShort(-1, 5), -1);
    EXPECT_EQ(reader.ReadLong(), 0x01020304);
    EXPECT_EQ(reader.ReadShortRect(), (ShortRect{1, 2, 3, 4}));
    EXPECT_TRUE(reader.ReadBoolean());
  }
}

TEST(ByteWriterTest, CountedStringsAreSingleByteTextInTheirField) {
  Bytes bytes;
  TByteWriter writer(bytes);
  writer.WriteCountedString("é€", 4);
  writer.WriteCountedString("日本語", 2);
  // The first text has two characters, though five bytes in UTF-8, and is padded to four. The
  // second has three that Windows-1252 lacks, and is cut to two.
  EXPECT_EQ(bytes, (Bytes{2, 0xE9, 0x80, 0, 0, 2, '?', '?'}));
  writer.WriteCountedString(std::string(300, 'x'));

  bytes[5] = 10;  // longer than its field
  TByteReader reader(bytes);
  // The false length 10 must not carry the reader out of the second field, or the third string
  // would start at the wrong byte.
  EXPECT_EQ(reader.ReadCountedString(4), "é€");
  EXPECT_EQ(reader.ReadCountedString(2), "??");
  EXPECT_EQ(reader.ReadCountedString(), std::string(255, 'x'));
  EXPECT_EQ(reader.Remaining(), 0);
}

TEST(ByteReaderTest, HexTextStopsBehindItsLastDigit) {
  const Bytes text = {'4', ' ', '1', '-', '4', 'a', '>', '7'};
  TByteReader reader(text);
  Bytes decoded(2);
  // Takes the digits 4, 1, 4 and a, and passes over the space and the hyphen between them.
  // Afterwards only the 7 is left, too little for two bytes.
  reader.ReadHexBytes(decoded);
  EXPECT_EQ(decoded, (Bytes{0x41, 0x4A}));
  EXPECT_EQ(reader.ReadByte(), '>');
  EXPECT_EQ(FailureCodeOf([&] { reader.ReadHexBytes(decoded); }), kErrEndOfFile);
}

TEST(ByteReaderTest, LengthsFromADamagedFileEndInAFailure) {
  const Bytes bytes = {9, 1, 2, 3};
  // Three bytes are left after the skip, so 4 is just too many. INT64_MAX would overflow if it
  // were added to the position.
  for (const int64_t length : {int64_t{4}, int64_t{-2}, INT64_MAX, INT64_MIN}) {
    TByteReader reader(bytes);
    reader.Skip(1);
    EXPECT_EQ(FailureCodeOf([&] { reader.ReadBytes(length); }), kErrEndOfFile) << length;
    EXPECT_EQ(FailureCodeOf([&] { reader.Skip(length); }), kErrEndOfFile) << length;
  }
  // Here the 9 is taken as the length of a string, with three bytes behind it.
  EXPECT_EQ(FailureCodeOf([&] { TByteReader(bytes).ReadCountedString(); }), kErrEndOfFile);
}

}  // namespace
