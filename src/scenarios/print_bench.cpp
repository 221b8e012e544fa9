// The time from the print dialog's Print to the job in the queue, for a photo of 24 megapixels that is fitted
// whole on A4, beside the time that djpeg needs just to decode its file.

#include <malloc.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

#include "app/testing/editor_fixture.h"
#include "app/testing/program_timing.h"
#include "jpeg/testing/reference_tools.h"
#include "scenarios/testing/print_server.h"

namespace {

constexpr int kRounds = 7;
constexpr LongPoint kPhotoSize = {4000, 6000};

// The file goes in after the command text, so the shell knows it as $0, and the quotes there keep
// a path with spaces whole. A tool that fails ends the benchmark.
void RunTool(const std::string& command, const std::filesystem::path& file) {
  ProgramProcess process({"-c", command, file}, "/bin/sh");
  if (process.WaitForExit() == 0) return;
  std::fprintf(stderr, "%s failed:\n%s", command.c_str(), process.ErrorOutput().c_str());
  std::exit(EXIT_FAILURE);
}

// Free heap pages go back to the system first; otherwise they would still count when the 5 sets
// the peak back to the memory now in use.
void ForgetPeakMemory() {
  malloc_trim(0);
  std::ofstream("/proc/self/clear_refs") << "5";
}

double PeakMegabytes() {
  std::ifstream status("/proc/self/status");
  std::string word;
  while (status >> word && word != "VmHWM:") {
  }
  double kilobytes = 0;
  status >> kilobytes;
  return kilobytes / 1024;
}

class PrintTiming : public EditorFixture {
public:
  void Measure() {
    const std::filesystem::path photo = home.Path() / "photo.jpg";
    PutFile(photo, jpeg::Cjpeg(jpeg::MakePhoto(kPhotoSize.h, kPhotoSize.v), "-quality 92"));
    // Making and encoding the photo takes memory of its own, which must not show up in the peak.
    ForgetPeakMemory();
    Start({"-u", photo});
    Settle();

    // In turns, so that both meet the same load.
    std::vector<double> ours;
    std::vector<double> theirs;
    for (int job = 1; job <= kRounds; ++job) {
      ours.push_back(MillisecondsOfJob(job));
      const auto start = std::chrono::steady_clock::now();
      RunTool("exec djpeg -outfile /dev/null \"$0\"", photo);
      theirs.push_back(MillisecondsSince(start));
    }
    // Stops unless the last job holds the photo at its full 6000 x 4000, as a job with fewer
    // pixels would make the times meaningless.
    RunTool("pdfimages -list \"$0\" | grep -q ' 6000  *4000 '", server_.JobFile(kRounds));

    std::printf("A photo of 6000 x 4000 pixels, all of them in a job of %.1f MB (median of %d):\n",
                static_cast<double>(std::filesystem::file_size(server_.JobFile(kRounds))) / 1e6, kRounds);
    std::printf("  brevanto, from Print to the job in the queue  %6.1f ms\n", Median(ours));
    std::printf("  djpeg, decoding only                          %6.1f ms\n", Median(theirs));
    // The photo itself, at three bytes a pixel, is 72,000,000 bytes or 68.7 MB.
    std::printf("  the whole program's peak beside the photo     %6.1f MB\n",
                PeakMegabytes() - 3.0 * kPhotoSize.v * kPhotoSize.h / (1 << 20));
    std::printf("page %.2f\n", Median(ours) / Median(theirs));
  }

private:
  void TestBody() override {}

  double MillisecondsOfJob(int job) {
    std::chrono::steady_clock::time_point start;
    double milliseconds = 0;
    Script script;
    script.Patience(std::chrono::seconds(60))
        .ChooseMenu({"File", "Print Without Preview"})
        .Click("Fit to the Paper");
    // The clock starts once the dialog is up and stops when the command has ended. The wait for
    // the job's file comes after that and is not counted.
    script.ExpectText("Copies").Do([&] { start = std::chrono::steady_clock::now(); }).Click("Print");
    script.WaitUntil([] { return Application().CurrentCommandNumber() == 0; });
    script.Do([&] { milliseconds = MillisecondsSince(start); });
    Play(script.WaitUntil([&] { return std::filesystem::exists(server_.JobFile(job)); }));
    return milliseconds;
  }

  ScopedEnvironment locale_{"LC_ALL", "en_GB.UTF-8"};
  PrintServer server_;
};

}  // namespace

int main() {
  // Set before the fixture exists, because Qt reads it when it starts.
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  PrintTiming().Measure();
}
