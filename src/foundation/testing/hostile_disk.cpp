/*
 * Makes disks that are full, silent or forbidding, and processes that die in the middle of a save.
 * The volumes are mounted in a mount namespace of this process, which is entered once, at the
 * first volume; what stands in the way is kept as text for the test to skip with. The privilege
 * and size guards change the state of the thread or process and put it back in their destructors.
 * KillAtSystemCall forks a child, follows it with ptrace from one system call to the next, and
 * kills it at the chosen one.
 */
#include "foundation/testing/hostile_disk.h"

#include <fcntl.h>
#include <linux/capability.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/ptrace.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <fstream>
#include <system_error>
#include <utility>

#include "core/failure.h"

namespace {

// Anybody but the superuser needs a user namespace first, in which they stay who they are.
bool MakeOwnMountNamespace() {
  if (unshare(CLONE_NEWNS) == 0) return true;
  // Asked before the new user namespace exists, because in it the ids are unmapped until the files
  // below are written.
  const uid_t user = geteuid();
  const gid_t group = getegid();
  if (unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0) return false;
  // The kernel lets an unprivileged process write gid_map only after setgroups is denied.
  std::ofstream("/proc/self/setgroups") << "deny";
  std::ofstream("/proc/self/uid_map") << user << ' ' << user << " 1";
  std::ofstream("/proc/self/gid_map") << group << ' ' << group << " 1";
  return true;
}

// Once for all volumes, so that threads see those that come after them.
bool EnterOwnMountNamespace() {
  // Private mounts keep ours from spreading to the namespace that we came from.
  static const bool isOurs =
      MakeOwnMountNamespace() && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
  // Kept from the first attempt and put back at each call, so that MountForUs can still name the
  // reason when a later volume is refused.
  static const int refusal = errno;
  errno = refusal;
  return isOurs;
}

// Answers why it could not be done, or nothing.
std::string MountForUs(const std::filesystem::path& folder, const char* kind, const std::string& options) {
  const bool mounted = EnterOwnMountNamespace() && mount(kind, folder.c_str(), kind, 0, options.c_str()) == 0;
  return mounted ? "" : std::string("this machine lets us mount no volume: ") + std::strerror(errno);
}

// The first 32, which hold all that concerns files.
uint32_t ExchangeEffectiveCapabilities(uint32_t capabilities) {
  __user_cap_header_struct header{.version = _LINUX_CAPABILITY_VERSION_3};
  __user_cap_data_struct sets[_LINUX_CAPABILITY_U32S_3] = {};
  // Fetching the sets first keeps the permitted ones as they are. Without those, the old effective
  // ones could not be switched on again.
  syscall(SYS_capget, &header, sets);
  const uint32_t old = std::exchange(sets[0].effective, capabilities);
  syscall(SYS_capset, &header, sets);
  return old;
}

constexpr uint64_t kWritingCalls[] = {SYS_write, SYS_pwrite64, SYS_writev, SYS_pwritev, SYS_copy_file_range};
constexpr uint64_t kOtherDiskCalls[] = {
    SYS_fallocate, SYS_ftruncate, SYS_truncate, SYS_fsync,    SYS_fdatasync, SYS_linkat,   SYS_renameat2,
    SYS_unlinkat,  SYS_mkdirat,   SYS_fchmod,   SYS_fchmodat, SYS_fchown,    SYS_fchownat, SYS_fsetxattr,
#ifdef SYS_rename  // older processors have a second set
    SYS_link,      SYS_rename,    SYS_renameat, SYS_unlink,   SYS_mkdir,     SYS_rmdir,    SYS_chmod,
#endif
};

// Tells which of a child's stops are on its way into a call that a disk can tell from the one before. Of many
// writes in a row, the first three stand for all.
class DiskCalls {
public:
  explicit DiskCalls(pid_t child) : child_(child) {}

  bool EntersOne() {
    constexpr int kMostWritesInARow = 3;
    __ptrace_syscall_info info = {};
    // The call gives the size of what the kernel knows about the stop, so zero or less means that
    // there is nothing to judge by.
    if (ptrace(PTRACE_GET_SYSCALL_INFO, child_, sizeof info, &info) <= 0)
      throw std::system_error(errno, std::generic_category(), "asking for a system call");
    // Each system call stops the child twice, on its way in and on its way out; counting both
    // would double the numbers.
    if (info.op != PTRACE_SYSCALL_INFO_ENTRY) return false;
    // The fourth write in a row and those after it don't count. Other calls that are not counted,
    // such as reads, don't end the row.
    if (std::ranges::count(kWritingCalls, info.entry.nr) > 0) return ++writesInARow_ <= kMostWritesInARow;
    // Opening counts only if it may create a file; the third argument of openat holds the flags.
    const bool creates = info.entry.nr == SYS_openat && (info.entry.args[2] & O_CREAT) != 0;
    if (!creates && std::ranges::count(kOtherDiskCalls, info.entry.nr) == 0) return false;
    writesInARow_ = 0;
    return true;
  }

private:
  pid_t child_;
  int writesInARow_ = 0;
};

[[noreturn]] void RunTraced(const std::function<void()>& body, const std::function<void()>& before) {
  // Runs before tracing starts, but its failure is reported only after the stop below, so that the
  // parent sees kFailed and not kCannotBeTraced.
  const bool isPrepared = !Protect(before);
  // Leaving without a stop is what tells the parent that tracing is impossible.
  if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(EXIT_FAILURE);
  // Waits here until the parent has set its options, so that no call of the body is missed.
  raise(SIGSTOP);
  // Unlike exit, this runs no exit handlers, which the child has inherited from the test process.
  _exit(isPrepared && !Protect(body) ? EXIT_SUCCESS : EXIT_FAILURE);
}

}  // namespace

SmallVolume::SmallVolume(int64_t bytes)
    : refusal_(MountForUs(mountPoint_.Path(), "tmpfs", "size=" + std::to_string(bytes))) {}

SmallVolume::~SmallVolume() {
  // Detaching works even while files on the volume are open. It comes before the members are
  // destroyed, and with them the folder underneath.
  if (refusal_.empty()) umount2(Path().c_str(), MNT_DETACH);
}

void SmallVolume::Fill() const {
  if (!refusal_.empty()) FailProgramError();
  const std::string block(4096, 'x');
  // Appending lets a second call go on where the first stopped. The flush after each block makes
  // the stream notice at once that the room is used up.
  std::ofstream filler(*this / "filler", std::ios::app);
  while (filler) filler << block << std::flush;
}

// The kernel waits for the first answer of whoever has the device open.
SilentVolume::SilentVolume(const SmallVolume* share)
    : path_(share ? share->Path() : mountPoint_.Path()), device_(open("/dev/fuse", O_RDWR | O_CLOEXEC)) {
  // Nobody ever reads from the device, so the kernel's first request stays unanswered. With a
  // share, the mount covers that volume at the same path.
  refusal_ =
      MountForUs(Path(), "fuse",
                 "fd=" + std::to_string(device_) + ",rootmode=40000,user_id=" + std::to_string(geteuid()) +
                     ",group_id=" + std::to_string(getegid()));
}

SilentVolume::~SilentVolume() {
  // Closing the device ends the connection, and calls that still wait for an answer return with an
  // error.
  if (device_ >= 0) close(device_);
  if (refusal_.empty()) umount2(Path().c_str(), MNT_DETACH);
}

WithoutPrivileges::WithoutPrivileges() : capabilities_(ExchangeEffectiveCapabilities(0)) {}

WithoutPrivileges::~WithoutPrivileges() {
  ExchangeEffectiveCapabilities(capabilities_);
}

// The signal is ignored before the limit is set, since by default it ends the process. A write
// beyond the limit then fails with EFBIG.
FileSizeLimit::FileSizeLimit(int64_t bytes) : oldHandler_(std::signal(SIGXFSZ, SIG_IGN)) {
  rlimit limit = {};
  getrlimit(RLIMIT_FSIZE, &limit);
  // Only the soft limit changes; lowering the hard one could not be undone without privileges.
  oldLimit_ = std::exchange(limit.rlim_cur, bytes);
  setrlimit(RLIMIT_FSIZE, &limit);
}

FileSizeLimit::~FileSizeLimit() {
  rlimit limit = {};
  getrlimit(RLIMIT_FSIZE, &limit);
  limit.rlim_cur = oldLimit_;
  setrlimit(RLIMIT_FSIZE, &limit);
  // Comes last, so that no write can meet the low limit with the old handler in place.
  std::signal(SIGXFSZ, oldHandler_);
}

// With call 2, the child passes two counted calls and dies on its way into the third, which is not
// carried out. A child that makes fewer calls runs to its end, and its exit status decides between
// kFinished and kFailed.
ChildFate KillAtSystemCall(int call, const std::function<void()>& body, const std::function<void()>& before) {
  // PTRACE_O_TRACESYSGOOD adds this bit to stops at system calls, which tells them from a real
  // SIGTRAP.
  constexpr int kStoppedAtCall = SIGTRAP | 0x80;
  const pid_t child = fork();
  if (child < 0) throw std::system_error(errno, std::generic_category(), "fork");
  if (child == 0) RunTraced(body, before);

  int status = 0;
  waitpid(child, &status, 0);
  if (!WIFSTOPPED(status)) return ChildFate::kCannotBeTraced;
  // PTRACE_O_EXITKILL takes the child along if the test process dies first.
  ptrace(PTRACE_SETOPTIONS, child, nullptr, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
  DiskCalls calls(child);
  // Other signals reach the child, so that they do there what they always do.
  for (long signal = 0;;) {
    ptrace(PTRACE_SYSCALL, child, nullptr, signal);
    waitpid(child, &status, 0);
    if (!WIFSTOPPED(status)) return status == 0 ? ChildFate::kFinished : ChildFate::kFailed;
    signal = WSTOPSIG(status) == kStoppedAtCall ? 0 : WSTOPSIG(status);
    // The order matters: the number goes down only for stops that count.
    if (signal == 0 && calls.EntersOne() && call-- == 0) break;
  }
  kill(child, SIGKILL);
  // Waits until the child is gone, so that the caller finds a disk that it no longer changes.
  waitpid(child, &status, 0);
  return ChildFate::kKilled;
}
