/*
 * Joins photos by writing them as BMP files into a scratch folder, running command-line tools
 * there one after another, and reading back the TIFF that the last one leaves. The table in
 * StitchSteps drives this: IsStitcherInstalled takes from it which programs must exist, and
 * StitchPhotos what to run, on which files and for what share of the progress. The tools hand
 * their results on through files in the folder, so the order of the rows matters.
 */
#include "product/sources/panorama/stitcher.h"

#include <algorithm>

#include "codes/product/sources.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "platform/desktop/tool_process.h"
#include "product/sources/acquired_photo.h"
#include "product/sources/panorama/stitch_folder.h"

namespace {

constexpr const char* kProjectFile = "project.pto";
constexpr const char* kPanoramaFile = "panorama.tif";
constexpr const char* kWarpedPrefix = "warped";
constexpr int kExitCodeOfNoOverlap = 2;
// Only Escape ends a long step.
constexpr std::chrono::hours kTimeForStitchStep{24};

struct StitchStep {
  // Which files follow its own arguments.
  enum class Input { kFrames, kProject, kWarped };

  std::vector<std::string> arguments;
  Input input;
  int share;  // of the time, in per cent
  // Only in such a step does kExitCodeOfNoOverlap mean that the photos don't overlap. From any
  // other it is a failure like the rest.
  bool checksOverlap = false;
};

// The steps' shares add up to 90. With these 5 for writing the frames that makes 95 of the 100
// that StitchPhotos counts to, which leaves 5 while the panorama is read.
constexpr int kShareOfFiles = 5;

// With --linearmatch, cpfind compares neighbours in the list of frames instead of all pairs, so
// the frames must be written in the order in which the photos adjoin.
const std::vector<StitchStep>& StitchSteps() {
  using enum StitchStep::Input;
  static const std::vector<StitchStep> steps = {
      // The frames tell nothing of the lens: this is the angle of view of a usual one.
      {{"pto_gen", "-f", "50", "-o", kProjectFile}, kFrames, 2},
      {{"cpfind", "--linearmatch", "-o", kProjectFile}, kProject, 30},
      {{"cpclean", "-o", kProjectFile}, kProject, 2},
      {{"checkpto"}, kProject, 1, true},
      {{"autooptimiser", "-a", "-m", "-s", "-o", kProjectFile}, kProject, 10},
      {{"pano_modify", "--center", "--fov=AUTO", "--canvas=AUTO", "--crop=AUTO", "-o", kProjectFile},
       kProject,
       5},
      {{"nona", "-m", "TIFF_m", "-z", "NONE", "-o", kWarpedPrefix}, kProject, 15},
      {{"enblend", "--compression=NONE", "-o", kPanoramaFile}, kWarped, 25},
  };
  return steps;
}

// Answers their names.
std::vector<std::string> WriteFrames(const std::vector<TImageDocument*>& photos,
                                     const std::filesystem::path& folder) {
  std::vector<std::string> names;
  for (TImageDocument* photo : photos) {
    const auto step = BeginProgressStep(std::ssize(names), std::ssize(photos));
    // The name is made before it is added to the list, so the first frame is 1.bmp. Words become
    // pixels in a copy, which leaves the photo unchanged.
    TFileReplacement frame(folder / names.emplace_back(std::to_string(names.size() + 1) + ".bmp"));
    const auto withWords = CopyWithWordsAsPixels(*photo);
    FileFormatForExtension(ExtensionCode("BMP"))
        ->CloneFormat()
        ->WriteDocument(withWords ? *withWords : *photo, frame.File());
    frame.Commit();
  }
  return names;
}

int RunStitchStep(const StitchStep& step, const std::vector<std::string>& frames,
                  const std::filesystem::path& folder) {
  // Threads that spin while they wait take ten times as long on a busy computer.
  platform::ToolRequest request = {step.arguments, folder, {{"OMP_WAIT_POLICY", "passive"}}};
  std::vector<std::string>& arguments = request.arguments;
  if (step.input == StitchStep::Input::kFrames)
    arguments.insert(arguments.end(), frames.begin(), frames.end());
  // Most of these steps also name the project file after -o and so rewrite it in place, as in
  // "cpclean -o project.pto project.pto".
  if (step.input == StitchStep::Input::kProject) arguments.emplace_back(kProjectFile);
  if (step.input == StitchStep::Input::kWarped) {
    for (const std::filesystem::path& file : ListFolder(folder)) {
      if (file.filename().native().starts_with(kWarpedPrefix)) arguments.push_back(file.filename());
    }
  }
  // The tools report no progress here, so the bar stays at the start of the step's share until the
  // tool ends.
  const auto attendToUser = [] {
    CheckForAbort();
    UpdateProgress(0, 1);
  };
  return platform::RunTool(std::move(request), kTimeForStitchStep, attendToUser).exitCode;
}

std::unique_ptr<TImageDocument> ReadPanorama(const std::filesystem::path& file, Fixed resolution) {
  TImageDocument joined(CheckAndDetectFile(file).CloneFormat());
  joined.ReadDocument(file);
  if (joined.Depth() != 8) RaiseFailure(kErrStitcherFailed);
  ChannelSet colors = joined.GetFlattenedChannels();
  // Channels beyond those of the color mode, such as a mask, don't go into the new photo. Its
  // resolution is that of the first photo, not what the file says.
  colors.KeepMasked(CompositeMaskForMode(joined.Mode()));
  return NewAcquiredPhoto(colors, joined.GetBounds().Size(), resolution);
}

}  // namespace

bool IsStitcherInstalled() {
  return std::ranges::all_of(StitchSteps(), [](const StitchStep& step) {
    return platform::IsToolInstalled(step.arguments.front());
  });
}

std::unique_ptr<TImageDocument> StitchPhotos(const std::vector<TImageDocument*>& photos) {
  const TShowProgressSection shown;
  const TProgressTask task(kTextJoining);
  const StitchFolder folder;
  int64_t done = 0;
  std::vector<std::string> frames;
  {
    const auto part = BeginProgressChunk(kShareOfFiles, done, 100);
    frames = WriteFrames(photos, folder.Path());
  }
  for (const StitchStep& step : StitchSteps()) {
    const auto part = BeginProgressChunk(step.share, done, 100);
    const int exitCode = RunStitchStep(step, frames, folder.Path());
    // Must come before the general test, which would turn this exit code into a failure.
    if (step.checksOverlap && exitCode == kExitCodeOfNoOverlap) return nullptr;
    if (exitCode != 0) RaiseFailure(kErrStitcherFailed);
  }
  return ReadPanorama(folder.Path() / kPanoramaFile, photos.front()->Resolution());
}
