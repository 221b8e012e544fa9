/*
 * Turns a folder of SVG sources into templates and previews, building again only what has changed.
 * CompileFolder groups the sources into jobs, fingerprints each one and lets DropStaleOutputs
 * compare that with the records of earlier runs, which clears stale files and leaves only the jobs
 * still to be done. Their sources are parsed one after another, then built in parallel, a task for
 * each job and region, and recorded. Fingerprints must come before the clearing, and the clearing
 * before new files are written. DrawProof draws a single source and leaves the records alone.
 */
#include "template_compiler/compiler.h"

#include <tbb/parallel_for.h>

#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>

#include "template_compiler/calendar.h"

namespace template_compiler {
namespace {

namespace fs = std::filesystem;

// For each job, a file with the fingerprint of its sources and then the paths of what it made.
constexpr std::string_view kRecordsFolder = "built";
constexpr std::string_view kForLetter = ".letter.svg";

struct SourceFile {
  std::string Attribute(std::string_view name) const {
    return root.attributes.contains(name) ? root.attributes.find(name)->second : "";
  }
  bool IsOrnament() const { return root.attributes.contains("data-ornament-of"); }
  bool IsCalendar() const { return Attribute("data-kind").starts_with("Calendar/"); }
  bool IsForLetter() const { return path.native().ends_with(kForLetter); }
  // An ornament is filed under the calendar it names, not under its own title, which brings both
  // into one job.
  std::string Design() const { return IsOrnament() ? Attribute("data-ornament-of") : TitleOf(root); }

  fs::path path;
  std::string text;
  platform::XmlElement root;
};

// The sources that are built together: a template and its twin for Letter, or half a calendar and its
// ornaments.
struct Job {
  std::vector<SourceFile> files;
  std::string fingerprint;
  // Empty until CompileFolder fills it in the order of files; MainSource and Build find the source
  // of a file by its index.
  std::vector<Source> sources;  // one for each file
};

// The name is also the file name of the record, so slashes must go: kind Calendar/Month and title
// Mine give "Calendar Month Mine".
std::string JobNameOf(const SourceFile& file) {
  std::string name = file.Attribute("data-kind") + " " + file.Design();
  std::ranges::replace(name, '/', ' ');
  return name;
}

std::map<std::string, Job> GatherJobs(const fs::path& folder) {
  // The order of a listing is up to the file system. Sorting keeps the fingerprint, which joins
  // the files in this order, the same from run to run.
  std::set<fs::path> paths;
  for (const fs::path& path : fs::directory_iterator(folder)) {
    if (path.extension() == ".svg") paths.insert(path);
  }
  std::map<std::string, Job> jobs;
  resource_compiler::ForEachGatheringErrors(paths, [&](const fs::path& path) {
    SourceFile file = {path, ReadText(path)};
    file.root = ParseSource(path, file.text);
    std::vector<SourceFile>& files = jobs[JobNameOf(file)].files;
    for (const SourceFile& other : files) {
      if (TitleOf(other.root) == TitleOf(file.root) && other.IsForLetter() == file.IsForLetter())
        Refuse({path, file.root.line}, "it has the kind and the title of " + other.path.string());
    }
    files.push_back(std::move(file));
  });
  return jobs;
}

// Needs the finished map, since one half of a calendar looks for the other.
void CheckComplete(const Job& job, const std::map<std::string, Job>& jobs) {
  const SourceFile& first = job.files.front();
  const Location where = {first.path, first.root.line};
  // MainSource relies on this: with a plain source in the job, it finds one for whatever paper.
  if (std::ranges::all_of(job.files,
                          [](const SourceFile& file) { return file.IsOrnament() || file.IsForLetter(); }))
    Refuse(where, "no source of this kind has the title '" + first.Design() + "'");
  if (!first.IsCalendar() && std::ranges::any_of(job.files, &SourceFile::IsOrnament))
    Refuse(where, "only calendars have ornaments");
  if (first.IsCalendar() && !(jobs.contains("Calendar Month " + first.Design()) &&
                              jobs.contains("Calendar Year " + first.Design())))
    Refuse(where, "a calendar needs two sources with one title: Calendar/Month and Calendar/Year");
}

Source Read(const SourceFile& file) {
  Source source = ReadSource(file.path, file.root);
  if (file.IsCalendar()) PrepareCalendarLetters(source);
  return source;
}

// For Letter the twin wins wherever it stands: it replaces a plain source chosen before it, and a
// plain one after it doesn't replace it. For other paper, twins are passed over and the first
// plain source is taken.
const Source& MainSource(const Job& job, const Region& region) {
  const Source* chosen = nullptr;
  for (size_t index = 0; const SourceFile& file : job.files) {
    const bool suits = file.IsForLetter() ? region.paper == PaperRegion::kLetter : !chosen;
    if (suits && !file.IsOrnament()) chosen = &job.sources[index];
    ++index;
  }
  return *chosen;
}

Outputs Build(const Job& job, const Region& region) {
  const Source& source = MainSource(job, region);
  if (job.files.front().IsCalendar()) {
    std::vector<const Source*> ornaments;
    for (size_t index = 0; index < job.files.size(); ++index) {
      if (job.files[index].IsOrnament()) ornaments.push_back(&job.sources[index]);
    }
    return BuildCalendar(source, ornaments, region);
  }
  Outputs outputs;
  std::string preview;
  for (const Sheet& sheet : SheetsFor(source, region)) {
    const Page page = ComposePage(source, sheet);
    // Drawn from the first sheet only; the other sheets get the same picture.
    if (preview.empty()) preview = DrawPreview(page, sheet, Picture::kPreview);
    const fs::path folder = fs::path(region.folder) / sheet.folder;
    outputs.push_back({folder / (source.title + ".qn"), page.drawing});
    outputs.push_back({folder / (source.title + ".jpg"), preview});
  }
  return outputs;
}

// Answers their paths, a line for each.
std::string WriteOutputs(const Outputs& outputs, const fs::path& folder) {
  std::string paths;
  for (const Output& output : outputs) {
    const fs::path path = folder / output.path;
    fs::create_directories(path.parent_path());
    // An old link must go first: writing would follow it to its target, and a new link can't be
    // made where something stands.
    fs::remove(path);
    if (output.isLink) {
      fs::create_directory_symlink(output.contents, path);
    } else {
      WriteText(path, output.contents);
    }
    paths += output.path.string() + "\n";
  }
  return paths;
}

// Takes away all that was made from sources that have changed or gone, and the jobs that are done already.
void DropStaleOutputs(const fs::path& output, std::map<std::string, Job>& jobs) {
  const fs::directory_iterator listing(output / kRecordsFolder);
  // The list is copied before the loop, which deletes from the very folder it lists.
  for (const fs::path& record : std::vector<fs::path>(begin(listing), end(listing))) {
    std::istringstream lines(ReadText(record));
    std::string fingerprint;
    std::getline(lines, fingerprint);
    if (const auto job = jobs.find(record.filename());
        job != jobs.end() && job->second.fingerprint == fingerprint) {
      // The outputs are up to date, so they and the record stay.
      jobs.erase(job);
      continue;
    }
    for (std::string line; std::getline(lines, line);) {
      std::error_code isInUse;
      // After the file its folders go too, up to the first that still holds something: removing
      // that one fails, which ends the loop. For a4/Labels/B.jpg it goes on to a4/Labels and a4
      // and ends at the empty path, so the output folder itself stays.
      for (fs::path path = line; !path.empty() && fs::remove(output / path, isInUse);)
        path = path.parent_path();
    }
    // Comes last, so that a clearing cut short finds the same list on the next run.
    fs::remove(record);
  }
}

// Each job is a task for each region. Only what has succeeded for all is recorded.
void BuildAll(const std::vector<std::pair<std::string, Job>>& jobs, const std::vector<Region>& regions,
              const fs::path& output) {
  struct Result {
    std::string paths;
    std::string refusal;
  };
  // One slot for each task, so the threads need no lock. With two regions, task 5 is job 2 in
  // region 1, both counted from 0.
  std::vector<Result> results(jobs.size() * regions.size());
  tbb::parallel_for(size_t{0}, results.size(), [&](size_t task) {
    try {
      results[task].paths =
          WriteOutputs(Build(jobs[task / regions.size()].second, regions[task % regions.size()]), output);
    } catch (const SourceError& error) {
      // Kept as text, so that the other tasks go on. Any other exception leaves parallel_for and
      // ends the build.
      results[task].refusal = error.what();
    }
  });

  auto result = results.begin();
  resource_compiler::ForEachGatheringErrors(jobs, [&](const auto& job) {
    std::string paths;
    std::string refusal;
    // Passes all regions of the job before anything is thrown, which leaves the iterator at the
    // first result of the next job.
    for (const auto end = result + std::ssize(regions); result != end; ++result) {
      paths += result->paths;
      if (refusal.empty()) refusal = result->refusal;
    }
    // A refused job gets an empty first line, which no fingerprint equals, so the next run clears
    // the paths listed here and builds the job again.
    WriteText(output / kRecordsFolder / job.first,
              (refusal.empty() ? job.second.fingerprint : "") + "\n" + paths);
    if (!refusal.empty()) throw SourceError(refusal);
  });
}

}  // namespace

std::string ReadText(const fs::path& file) {
  std::ifstream stream(file, std::ios::binary);
  if (!stream) Refuse({file, 1}, "this file can't be read");
  std::ostringstream text;
  text << stream.rdbuf();
  return std::move(text).str();
}

void WriteText(const fs::path& file, std::string_view contents) {
  std::ofstream stream(file, std::ios::binary);
  // A stream that didn't open fails here as well. Flushing first brings out errors such as a full
  // disk, which the destructor would swallow.
  if (!stream.write(contents.data(), std::ssize(contents)).flush())
    Refuse({file, 1}, "this file can't be written");
}

int CompileFolder(const fs::path& sources, const fs::path& output, std::string_view version) {
  const std::string paper = ReadText(sources / kPaperFileName);
  const std::vector<Region> regions = RegionsWith(paper);
  std::map<std::string, Job> jobs = GatherJobs(sources);
  resource_compiler::ForEachGatheringErrors(jobs, [&](const auto& job) { CheckComplete(job.second, jobs); });
  for (auto& [name, job] : jobs) {
    std::string all = std::string(version) + paper;
    // The file name counts too, as it decides whether a source is for Letter.
    for (const SourceFile& file : job.files) all += file.path.filename().string() + file.text;
    job.fingerprint = std::to_string(std::hash<std::string>()(all));
  }

  // DropStaleOutputs lists this folder, which would throw on a first run if it weren't there.
  fs::create_directories(output / kRecordsFolder);
  // A changed job often makes the same paths again; clearing them any later would delete the new
  // files.
  DropStaleOutputs(output, jobs);
  for (const Region& region : regions) WriteOutputs(NameCalendarLanguages(region), output);
  std::vector<std::pair<std::string, Job>> toBuild;
  resource_compiler::ForEachGatheringErrors(jobs, [&](const auto& named) {
    Job& job = toBuild.emplace_back(named).second;
    // Done in sequence on the calling thread, as PrepareCalendarLetters demands, and finished
    // before BuildAll, whose tasks keep pointers into these vectors.
    for (const SourceFile& file : job.files) job.sources.push_back(Read(file));
  });
  BuildAll(toBuild, regions, output);
  return static_cast<int>(toBuild.size());
}

std::string DrawProof(const fs::path& path) {
  // A bare file name has an empty parent path, which GatherJobs couldn't list.
  const fs::path folder = fs::absolute(path).parent_path();
  const SourceFile file = {path, {}, ParseSource(path, ReadText(path))};
  // The bool serves as the index: region 0 is A4 and region 1 is Letter.
  const Region region = RegionsWith(ReadText(folder / kPaperFileName))[file.IsForLetter()];
  const Source source = Read(file);
  if (file.IsOrnament()) {
    const std::map<std::string, Job> jobs = GatherJobs(folder);
    const Job& job = jobs.at(JobNameOf(file));
    CheckComplete(job, jobs);
    // CheckComplete has made sure that the job has a source that isn't an ornament.
    return DrawCalendarProof(Read(*std::ranges::find(job.files, false, &SourceFile::IsOrnament)), &source,
                             region);
  }
  if (file.IsCalendar()) return DrawCalendarProof(source, nullptr, region);
  const Sheet sheet = SheetsFor(source, region).front();
  return DrawPreview(ComposePage(source, sheet), sheet, Picture::kProof);
}

}  // namespace template_compiler
