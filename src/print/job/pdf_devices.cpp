/*
 * Two printer devices that write PDF through PdfPages. FileDevice gathers the whole job in one PDF
 * and commits the file at the end. QueueDevice writes each page as a PDF of its own to a scratch
 * file and uploads it when the page ends. Drawing goes to the PDF that is open, so it has to come
 * between BeginPage and EndPage.
 */
#include "print/job/pdf_devices.h"

#include <optional>
#include <utility>

#include "codes/print/job.h"
#include "core/failure.h"
#include "foundation/files/file_replacement.h"
#include "platform/folders.h"
#include "print/job/pdf_pages.h"

namespace {

// Leaves the drawing to the PDF that is open.
class PdfDevice : public PrinterDevice {
public:
  void Fill(const LongRect& rect, RGB8 color) override { pdf_->Fill(rect, color); }
  void BeginMap(LongPoint size, int bytesPerPixel) override { pdf_->BeginMap(size, bytesPerPixel); }
  void AddRows(std::span<uint8_t> rows) override { pdf_->AddRows(rows); }
  void EndMap(std::span<const MapPlace> places) override { pdf_->EndMap(places); }

protected:
  std::optional<PdfPages> pdf_;
};

class FileDevice final : public PdfDevice {
public:
  FileDevice(const std::filesystem::path& path, const PrinterPage& page) : replacement_(path) {
    pdf_.emplace(replacement_.File(), page, SheetTurn::kAsLookedAt);
  }

  void BeginPage() override { pdf_->BeginPage(); }
  void EndPage() override { pdf_->EndPage(); }
  void EndJob() override {
    pdf_->EndJob();
    // Comes last, so a job that fails before this point never commits the file.
    replacement_.Commit();
  }

private:
  TFileReplacement replacement_;
};

class QueueDevice final : public PdfDevice {
public:
  QueueDevice(platform::QueueJob job, const PrinterPage& page, PrintPoll poll)
      : job_(std::move(job)), page_(page), poll_(std::move(poll)) {}

  void BeginPage() override {
    // Shared because pdf_ merely refers to the file, while the reader in job_ must keep it alive
    // for the upload.
    const auto spool =
        std::make_shared<TDiskFile>(TDiskFile::NewScratchFile(platform::TemporaryFilesFolder()));
    pdf_.emplace(*spool, page_, SheetTurn::kAsFed);
    job_.read = [spool](int64_t position, std::span<uint8_t> bytes) {
      return spool->ReadUpTo(position, bytes);
    };
    pdf_->BeginPage();
  }

  void EndPage() override {
    pdf_->EndPage();
    // Each page needs its own trailer before the upload, since a PDF is not complete without it.
    pdf_->EndJob();
    using Outcome = platform::JobUpload::Outcome;
    platform::JobUpload upload(job_);
    const Outcome outcome = AwaitAnswer(upload.Result(), poll_);
    if (outcome != Outcome::kQueued)
      RaiseFailure(outcome == Outcome::kRefused ? kErrPrintRefused : kErrPrintServiceSilent);
    // Reached only once the page is queued; a cancel, refusal or silence leaves earlier.
    upload.Keep();
  }

  void EndJob() override {}

private:
  platform::QueueJob job_;
  PrinterPage page_;
  PrintPoll poll_;
};

}  // namespace

std::unique_ptr<PrinterDevice> NewFileDevice(const std::filesystem::path& path, const PrinterPage& page) {
  return std::make_unique<FileDevice>(path, page);
}

std::unique_ptr<PrinterDevice> NewQueueDevice(platform::QueueJob job, const PrinterPage& page,
                                              PrintPoll poll) {
  return std::make_unique<QueueDevice>(std::move(job), page, std::move(poll));
}
