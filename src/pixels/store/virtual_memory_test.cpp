/*
 * Runs the tile store on a budget of four megabytes with a temporary scratch folder, so that small
 * images already force paging. Images are painted from rules that can be worked out again at any
 * point, and reading them back shows whether paging, cloning, a full disk or a failed read or
 * write changed a pixel. The fixture replaces the global virtual memory for each of its tests. The
 * last two tests use the page memory and the codec directly.
 */
#include "pixels/store/virtual_memory.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <optional>
#include <thread>

#include "codes/pixels.h"
#include "core/scope_guard.h"
#include "foundation/files/paths.h"
#include "foundation/files/volumes.h"
#include "foundation/testing/hostile_disk.h"
#include "pixels/flat_buffer.h"
#include "pixels/store/page_codec.h"
#include "pixels/store/page_memory.h"
#include "pixels/testing/test_pixels.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

constexpr int64_t kMegabyte = 1 << 20;
constexpr int64_t kBudget = 4 * kMegabyte;

// Tiles of exactly one page each.
LongRect Megabytes(int count) {
  return {0, 0, 1024 * count, 1024};
}

VMUsage Usage() {
  return TVirtualMemory::Current()->GetVMUsage();
}

// Of the file that this process has open in the folder; -1 if there is none.
int ScratchDescriptor(const std::filesystem::path& folder) {
  for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
    std::error_code gone;
    // A link that cannot be read gives an empty path instead of throwing. The scratch file has no
    // name in the folder, but its link still begins with the folder, so the parent is compared.
    if (std::filesystem::read_symlink(entry, gone).parent_path() == folder)
      return std::stoi(entry.path().filename());
  }
  return -1;
}

class VirtualMemory : public testing::Test {
protected:
  VirtualMemory() { InitVirtualMemory({kBudget, {folder.Path()}}); }
  // This body runs before the member `folder` is destroyed, so the virtual memory is set up anew
  // before its scratch folder goes.
  ~VirtualMemory() override { InitVirtualMemory(ConfiguredVirtualMemory()); }

  TemporaryFolder folder;
};

TEST_F(VirtualMemory, HoldsImagesLargerThanTheBudget) {
  const PixelRule stripes = [](LongPoint at) { return static_cast<uint8_t>(at.v + at.h / 100); };
  {
    // These are 3001 * 4003 = 12,013,003 samples, nearly three times the budget, and the 16-bit
    // image takes twice as many bytes.
    const PixelBufferRef noise = NewBufferOf({0, 0, 3001, 4003}, Noise(1));
    const PixelBufferRef packable = NewBufferOf({0, 0, 3001, 4003}, stripes, 16);
    const PixelBufferRef inverted = noise->Clone();
    inverted->InvertAll();

    EXPECT_LE(Usage().inMemory, kBudget);
    EXPECT_TRUE(std::filesystem::is_empty(folder.Path()));
    EXPECT_TRUE(Shows(*noise, Noise(1)));
    EXPECT_TRUE(Shows(*packable, stripes));
    EXPECT_TRUE(Shows(*inverted, [noise = Noise(1)](LongPoint at) { return 255 - noise(at); }));
  }
  EXPECT_EQ(Usage().used, 0);
  EXPECT_EQ(ScratchDescriptor(folder.Path()), -1);
}

TEST_F(VirtualMemory, TilesPaintedInOneColourNeedNoDisk) {
  const PixelRule grey = [](LongPoint) { return 77; };
  const PixelBufferRef buffer = NewBufferOf(Megabytes(12), grey);
  EXPECT_TRUE(Shows(*buffer, grey));
  EXPECT_EQ(Usage().inScratchFiles, 0);
}

TEST_F(VirtualMemory, TilesMakeRoomForOtherLargeBlocks) {
  const PixelBufferRef buffer = NewBufferOf(Megabytes(4), Noise(1));
  const int64_t free = TVirtualMemory::Current()->GetFreeVMMemory();
  {
    const TTempBuffer block(free);
    EXPECT_EQ(Usage().inMemory, kBudget);
    EXPECT_EQ(FailureCodeOf([] { TTempBuffer(1); }), kErrOutOfMemory);
    EXPECT_TRUE(Shows(*buffer, Noise(1)));
  }
  EXPECT_EQ(TVirtualMemory::Current()->GetFreeVMMemory(), free);
}

TEST_F(VirtualMemory, AReadLockNeverShowsWhatIsWrittenToAClone) {
  const PixelBufferRef red = NewBufferOf({0, 0, 8, 8}, Noise(1));
  const PixelBufferRef green = red->Clone();
  const TTileReadLock oldRed(*red, {});
  // Once red has moved to a page of its own, green is the last buffer on the old one. The lock
  // still reads there, so green may not write in place either.
  red->InvertAll();
  green->InvertAll();
  EXPECT_EQ(*oldRed.Pixels().data, Noise(1)({}));
}

// Plain threads, which the thread sanitiser can follow.
TEST_F(VirtualMemory, ThreadsShareWriteAndPageTilesAtOnce) {
  constexpr int kThreads = 4;
  const PixelBufferRef original = NewBufferOf(Megabytes(2), Noise(1));
  const PixelBufferRef common = original->Clone();
  const auto invertRows = [](TPixelBuffer& buffer, int firstRow, int step) {
    for (const LongRect& piece : TTileIterator(buffer, buffer.Bounds())) {
      // Another thread may give the tile a new page between these two locks. The older page still
      // has the right values for the rows read here, because no other thread writes them.
      const TTileReadLock from(buffer, piece.TopLeft());
      const TTileWriteLock to(buffer, piece.TopLeft());
      for (int v = firstRow; v < piece.Height(); v += step) {
        for (int h = 0; h < piece.Width(); ++h) to.Pixels()[{v, h}] = 255 - from.Pixels()[{v, h}];
      }
    }
  };

  std::vector<PixelBufferRef> own(kThreads);
  std::vector<std::jthread> threads;
  for (int thread = 0; thread < kThreads; ++thread) {
    threads.emplace_back([&, thread] {
      for (int round = 0; round < 3; ++round) {
        const TTempBuffer block(kMegabyte / 2);
        own[thread] = original->Clone();
        invertRows(*own[thread], 0, 1);
        // Thread 1 takes rows 1, 5, 9 and so on of each tile, so the threads share tiles but never
        // a row. Three rounds invert each row an odd number of times, which leaves it inverted.
        invertRows(*common, thread, kThreads);
      }
    });
  }
  // Destroying a jthread joins it, so all writing is over before the comparisons.
  threads.clear();

  const PixelRule inverted = [noise = Noise(1)](LongPoint at) { return 255 - noise(at); };
  EXPECT_TRUE(Shows(*original, Noise(1)));
  EXPECT_TRUE(Shows(*common, inverted));
  for (const PixelBufferRef& buffer : own) EXPECT_TRUE(Shows(*buffer, inverted));
}

TEST_F(VirtualMemory, AFullDiskLosesNoPixel) {
  if (ListFolder("/proc/self/task").size() > 1) GTEST_SKIP() << "Running threads would not see a new volume.";
  const SmallVolume first(4 * kMegabyte);
  const SmallVolume second(4 * kMegabyte);
  if (!first.Refusal().empty()) GTEST_SKIP() << first.Refusal();

  // The first photo needs 6 megabytes of 4 in memory and 4 on disk, and its inverted clone would
  // raise that to 12. The second needs 10 of 4 + 4 + 4 = 12, and 20 with the clone.
  const struct {
    std::vector<std::filesystem::path> folders;
    int fittingMegabytes;
    FailureCode code;
  } cases[] = {{{first.Path()}, 6, kErrScratchFull},
               {{first.Path(), second.Path()}, 10, kErrSecondScratchFull}};
  for (const auto& full : cases) {
    InitVirtualMemory({kBudget, full.folders});
    const PixelBufferRef photo = NewBufferOf(Megabytes(full.fittingMegabytes), Noise(1));
    EXPECT_EQ(FailureCodeOf([&] { photo->Clone()->InvertAll(); }), full.code);
    // This takes a megabyte away from the tiles, yet the photos still fit: 6 in 3 + 4, and 10 in 3
    // + 8.
    const TTempBuffer bandToSave(kMegabyte);
    EXPECT_TRUE(Shows(*photo, Noise(1)));
  }
}

TEST_F(VirtualMemory, WhatDidNotFitLeavesTheDiskToOthers) {
  if (ListFolder("/proc/self/task").size() > 1) GTEST_SKIP() << "Running threads would not see a new volume.";
  const SmallVolume volume(8 * kMegabyte);
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  InitVirtualMemory({kBudget, {volume.Path()}});

  const PixelBufferRef photo = NewBufferOf(Megabytes(5), Noise(1));
  // Its pages take half the room of those that follow in the same slots.
  const PixelRule halfEven = [noise = Noise(2)](LongPoint at) { return at.h < 512 ? noise(at) : 0; };
  // Half of the 30 megabytes is noise. Those 15 and the photo's 5 exceed the 4 in memory and 8 on
  // disk.
  EXPECT_EQ(FailureCodeOf([&] { NewBufferOf(Megabytes(30), halfEven); }), kErrScratchFull);
  // The photo needs at most 5 of the 8 megabytes, so the failed buffer must have given back the
  // other 3.
  EXPECT_GE(GetDiskSpace(volume.Path())->freeBytes, 3 * kMegabyte);

  const PixelBufferRef smaller = NewBufferOf(Megabytes(6), Noise(3));
  EXPECT_TRUE(Shows(*smaller, Noise(3)));
  EXPECT_TRUE(Shows(*photo, Noise(1)));
}

TEST_F(VirtualMemory, AWriteErrorLosesNoPixel) {
  const PixelBufferRef photo = NewBufferOf(Megabytes(8), Noise(1));
  const int descriptor = ScratchDescriptor(folder.Path());
  const int writable = dup(descriptor);
  // Opening the link gives the same file a second description with its own access mode, whereas a
  // dup would share the writable one.
  const int readOnly = open(("/proc/self/fd/" + std::to_string(descriptor)).c_str(), O_RDONLY);
  const ScopeExit closeBoth([&] {
    close(writable);
    close(readOnly);
  });

  // The store goes on using the same descriptor number, which now reads the file but cannot write
  // it. `writable` keeps the first description open until it is put back.
  ASSERT_EQ(dup2(readOnly, descriptor), descriptor);
  EXPECT_EQ(FailureCodeOf([&] { photo->Clone()->InvertAll(); }), kErrScratchWrite);
  EXPECT_TRUE(Shows(*photo, Noise(1)));

  ASSERT_EQ(dup2(writable, descriptor), descriptor);
  photo->InvertAll();
  EXPECT_TRUE(Shows(*photo, [noise = Noise(1)](LongPoint at) { return 255 - noise(at); }));
}

TEST_F(VirtualMemory, WhatTheDiskLostIsNeverTakenForPixels) {
  const PixelBufferRef photo = NewBufferOf(Megabytes(8), Noise(1));
  ASSERT_TRUE(Shows(*photo, Noise(1)));  // by now every tile has been written
  const std::filesystem::path file = "/proc/self/fd/" + std::to_string(ScratchDescriptor(folder.Path()));
  const std::vector<uint8_t> whole = BytesOfFile(file);

  std::filesystem::resize_file(file, 1000);
  EXPECT_EQ(FailureCodeOf([&] { EXPECT_TRUE(Shows(*photo, Noise(1))); }), kErrScratchRead);
  // The file has its full length again, but reads as zeros from byte 1000 on. Reads are no longer
  // short, so the loss must be noticed from the contents.
  std::filesystem::resize_file(file, whole.size());
  EXPECT_EQ(FailureCodeOf([&] { EXPECT_TRUE(Shows(*photo, Noise(1))); }), kErrScratchRead);

  PutFile(file, whole);
  EXPECT_TRUE(Shows(*photo, Noise(1)));
}

TEST(PageMemory, GivesBackWhatIsReadyAndNothingElse) {
  TPageMemory memory;
  std::vector<uint8_t*> blocks(1500);
  for (uint8_t*& block : blocks) {
    block = memory.Take();
    std::fill_n(block, kPageSize, 1);
  }
  // Whole stretches of them, and single ones.
  const auto isReady = [](size_t index) {
    // Indices 0 to 99 are all ready, 100 to 199 only where the noise is below 80, and so on in
    // turn.
    return index / 100 % 2 == 0 || Noise(1)({0, int32_t(index)}) < 80;
  };
  for (size_t index = 0; index < blocks.size(); ++index) {
    if (isReady(index)) memory.Give(blocks[index]);
  }
  memory.Trim(0);
  for (size_t index = 0; index < blocks.size(); ++index) {
    // What has left the process reads as zeros.
    ASSERT_EQ(std::count(blocks[index], blocks[index] + kPageSize, isReady(index) ? 0 : 1), kPageSize)
        << index;
  }
}

TEST(PageCodec, PacksOnlyWhereItPaysAndRefusesWhatDoesNotFit) {
  std::vector<uint8_t> page(16384);
  EXPECT_EQ(CompressPage(page).value().size(), 8u);

  const auto addNoise = [&](int first, int end) {
    for (int i = first; i < end; ++i) page[i] = Noise(1)({0, i});
  };
  addNoise(100, 12000);
  addNoise(16380, 16384);
  const std::vector<uint8_t> packed = CompressPage(page).value();
  // It starts as ones, so that a zero which the expansion fails to write is noticed.
  std::vector<uint8_t> expanded(page.size(), 1);
  EXPECT_TRUE(ExpandPage(packed, expanded));
  EXPECT_EQ(expanded, page);
  EXPECT_FALSE(ExpandPage(std::span(packed).first(packed.size() - 4), expanded));
  EXPECT_FALSE(ExpandPage(packed, std::span(expanded).first(16380)));

  // Noise now fills 13,904 of the 16,384 bytes, where 11,904 could still be packed.
  addNoise(12000, 14000);
  EXPECT_EQ(CompressPage(page), std::nullopt);
}

}  // namespace
