/*
 * Finds the mounted volumes and picks folders for scratch files on them. ListVolumes reads the
 * mount table and lets KindOfMount sort out what belongs to the system. ListScratchFolders puts
 * the usual folders before the mount points of fixed volumes, keeps the first usable one on each
 * device, and ranks these by kind of storage and then by free space. GetScratchFolderOn goes
 * through the same usual folders, but for one given volume. Nothing is cached, so each call sees
 * the mounts and the free space of the moment.
 */
#include "foundation/files/volumes.h"

#include <linux/magic.h>
#include <mntent.h>
#include <sys/stat.h>
#include <sys/vfs.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <initializer_list>
#include <string_view>
#include <system_error>
#include <tuple>

#include "core/scope_guard.h"
#include "foundation/files/paths.h"
#include "platform/folders.h"

namespace {

namespace fs = std::filesystem;

bool IsOneOf(std::string_view text, std::initializer_list<std::string_view> texts) {
  return std::ranges::find(texts, text) != texts.end();
}

bool LiesInOneOf(std::string_view path, std::initializer_list<std::string_view> folders) {
  return std::ranges::any_of(folders, [&](std::string_view folder) {
    // The character after the prefix must end a path component: "/dev" holds "/dev/sda1" but not
    // "/devices".
    return path.starts_with(folder) && (path.size() == folder.size() || path[folder.size()] == '/');
  });
}

// Nothing for what only the system has a use for.
std::optional<Volume::Kind> KindOfMount(const mntent& mount) {
  // The file system type is asked before the mount point, so a network share under "/media" counts
  // as network and not as removable.
  if (IsOneOf(mount.mnt_type, {"nfs", "nfs4", "cifs", "smb3", "fuse.sshfs"})) return Volume::Kind::kNetwork;
  if (IsOneOf(mount.mnt_type, {"iso9660", "udf"})) return Volume::Kind::kOptical;
  if (LiesInOneOf(mount.mnt_dir, {"/media", "/run/media"})) return Volume::Kind::kRemovable;

  // A zfs mount names a dataset as its source and not a device under "/dev", so its type has to
  // tell.
  const bool isDisk = LiesInOneOf(mount.mnt_fsname, {"/dev"}) || IsOneOf(mount.mnt_type, {"zfs"});
  const bool belongsToSystem = LiesInOneOf(mount.mnt_dir, {"/boot", "/efi", "/run", "/snap", "/usr"}) ||
                               IsOneOf(mount.mnt_type, {"squashfs"});
  // A mount point can also be a single file, which could hold no folder of scratch files.
  if (isDisk && !belongsToSystem && FolderExists(mount.mnt_dir)) return Volume::Kind::kFixed;
  return std::nullopt;
}

bool OnSameVolume(const fs::path& a, const fs::path& b) {
  struct stat first;
  struct stat second;
  // If either path cannot be examined the answer is no, so a missing folder shares a volume with
  // nothing.
  return stat(a.c_str(), &first) == 0 && stat(b.c_str(), &second) == 0 && first.st_dev == second.st_dev;
}

bool TakesNewFiles(const fs::path& folder) {
  return FolderExists(folder) && IsWritable(folder);
}

// From the best to the worst place for scratch files.
enum class Storage { kDisk, kNetwork, kMemory };

Storage StorageOf(const fs::path& folder) {
  constexpr uint32_t kRamFS = 0x858458F6;
  struct statfs system;
  // What cannot be examined ranks below every disk but still above memory.
  if (statfs(folder.c_str(), &system) != 0) return Storage::kNetwork;
  switch (static_cast<uint32_t>(system.f_type)) {
    case TMPFS_MAGIC:
    case kRamFS: return Storage::kMemory;
    case NFS_SUPER_MAGIC:
    case CIFS_SUPER_MAGIC:
    case SMB2_SUPER_MAGIC: return Storage::kNetwork;
    default: return Storage::kDisk;
  }
}

// The first on a volume is taken there.
std::vector<fs::path> UsualScratchFolders() {
  std::vector<fs::path> folders;
  // These go first so that a folder chosen in the environment wins over the others on the same
  // volume.
  for (const char* variable : {"TEMP", "TMPDIR"}) {
    if (const char* chosen = std::getenv(variable)) folders.emplace_back(chosen);
  }
  folders.insert(folders.end(), {platform::CacheFolder(), "/var/tmp", platform::HomeFolder(),
                                 platform::TemporaryFilesFolder()});
  return folders;
}

}  // namespace

std::optional<DiskSpace> GetDiskSpace(const fs::path& path) {
  std::error_code error;
  const fs::space_info space = fs::space(path, error);
  if (error) return std::nullopt;
  // "available" leaves out the blocks that the file system reserves for the superuser, which
  // "free" would count.
  return DiskSpace{static_cast<int64_t>(space.available), static_cast<int64_t>(space.capacity)};
}

std::vector<Volume> ListVolumes() {
  // The root is put in beforehand, so it comes first and is there even when the table cannot be
  // read. Its own entry in the table is then passed over as listed.
  std::vector<Volume> volumes = {{"/"}};
  FILE* const table = setmntent("/proc/self/mounts", "re");
  if (!table) return volumes;
  const ScopeExit closeTable([&] { endmntent(table); });

  // Other threads ask, too.
  mntent mount;
  // The strings of `mount` point into this buffer and are overwritten by the next entry; the path
  // made from mnt_dir keeps a copy.
  std::array<char, 8192> texts;
  while (getmntent_r(table, &mount, texts.data(), static_cast<int>(texts.size()))) {
    const fs::path mountPoint = mount.mnt_dir;
    const bool isListed = std::ranges::find(volumes, mountPoint, &Volume::mountPoint) != volumes.end();
    if (const auto kind = KindOfMount(mount); kind && !isListed) volumes.push_back({mountPoint, *kind});
  }
  return volumes;
}

std::vector<fs::path> ListScratchFolders() {
  std::vector<fs::path> folders = UsualScratchFolders();
  for (const Volume& volume : ListVolumes()) {
    if (volume.kind == Volume::Kind::kFixed) folders.push_back(volume.mountPoint);
  }

  struct Candidate {
    fs::path folder;
    std::tuple<Storage, int64_t> rank;
  };
  std::vector<Candidate> candidates;
  for (const fs::path& folder : folders) {
    const auto isHere = [&](const Candidate& known) { return OnSameVolume(known.folder, folder); };
    // Usability is checked before a folder becomes a candidate, so one that takes no files does
    // not block a later folder on the same volume.
    if (!TakesNewFiles(folder) || std::ranges::any_of(candidates, isHere)) continue;
    const int64_t room = GetDiskSpace(folder).value_or(DiskSpace()).freeBytes;
    // The tuple compares storage first, and the negated room puts more space earlier: a disk with
    // 5 bytes free (kDisk, -5) precedes a network folder with 500 (kNetwork, -500).
    candidates.push_back({folder, {StorageOf(folder), -room}});
  }
  // Being stable, the sort leaves folders of equal rank in the order in which they were gathered.
  std::ranges::stable_sort(candidates, {}, &Candidate::rank);

  folders.clear();
  for (const Candidate& candidate : candidates) folders.push_back(candidate.folder);
  return folders;
}

fs::path GetScratchFolder() {
  const std::vector<fs::path> folders = ListScratchFolders();
  return folders.empty() ? platform::TemporaryFilesFolder() : folders.front();
}

std::optional<fs::path> GetScratchFolderOn(const fs::path& volume) {
  for (const fs::path& folder : UsualScratchFolders()) {
    if (OnSameVolume(folder, volume) && TakesNewFiles(folder)) return folder;
  }
  // When no usual folder lies there, the given folder itself serves if it is writable.
  return TakesNewFiles(volume) ? std::optional(volume) : std::nullopt;
}
