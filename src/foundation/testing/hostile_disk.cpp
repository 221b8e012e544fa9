#include "foundation/testing/hostile_disk.h"

#include <linux/capability.h>
#include <sched.h>
#include <signal.h>
#include <sys/mount.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <fstream>
#include <system_error>
#include <utility>

#include "core/failure.h"

namespace {

// Anybody but the superuser needs a user namespace first, in which they stay who they are.
bool EnterOwnMountNamespace() {
  if (unshare(CLONE_NEWNS) == 0) return true;
  const uid_t user = geteuid();
  const gid_t group = getegid();
  if (unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0) return false;
  std::ofstream("/proc/self/setgroups") << "deny";
  std::ofstream("/proc/self/uid_map") << user << ' ' << user << " 1";
  std::ofstream("/proc/self/gid_map") << group << ' ' << group << " 1";
  return true;
}

// The first 32, which hold all that concerns files.
uint32_t ExchangeEffectiveCapabilities(uint32_t capabilities) {
  __user_cap_header_struct header{.version = _LINUX_CAPABILITY_VERSION_3};
  __user_cap_data_struct sets[_LINUX_CAPABILITY_U32S_3] = {};
  syscall(SYS_capget, &header, sets);
  const uint32_t old = std::exchange(sets[0].effective, capabilities);
  syscall(SYS_capset, &header, sets);
  return old;
}

[[noreturn]] void RunTraced(const std::function<void()>& body) {
  if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(EXIT_FAILURE);
  raise(SIGSTOP);
  _exit(Protect(body) ? EXIT_FAILURE : EXIT_SUCCESS);
}

}  // namespace

SmallVolume::SmallVolume(int64_t bytes) {
  const std::string options = "size=" + std::to_string(bytes);
  const bool mounted = EnterOwnMountNamespace() &&
                       mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                       mount("small", Path().c_str(), "tmpfs", 0, options.c_str()) == 0;
  if (!mounted) refusal_ = std::string("this machine lets us mount no volume: ") + std::strerror(errno);
}

SmallVolume::~SmallVolume() {
  if (refusal_.empty()) umount2(Path().c_str(), MNT_DETACH);
}

void SmallVolume::Fill() const {
  if (!refusal_.empty()) FailProgramError();
  const std::string block(4096, 'x');
  std::ofstream filler(*this / "filler", std::ios::app);
  while (filler) filler << block << std::flush;
}

WithoutPrivileges::WithoutPrivileges() : capabilities_(ExchangeEffectiveCapabilities(0)) {}

WithoutPrivileges::~WithoutPrivileges() {
  ExchangeEffectiveCapabilities(capabilities_);
}

ChildFate KillAtSystemCall(int call, const std::function<void()>& body) {
  const pid_t child = fork();
  if (child < 0) throw std::system_error(errno, std::generic_category(), "fork");
  if (child == 0) RunTraced(body);

  int status = 0;
  waitpid(child, &status, 0);
  if (!WIFSTOPPED(status)) return ChildFate::kCannotBeTraced;
  // The child stops on its way into every call, and again on its way out.
  for (int stop = 0; stop <= 2 * call; ++stop) {
    ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
    waitpid(child, &status, 0);
    if (!WIFSTOPPED(status)) return status == 0 ? ChildFate::kFinished : ChildFate::kFailed;
    if (WSTOPSIG(status) != SIGTRAP) break;
  }
  const bool crashed = WSTOPSIG(status) != SIGTRAP;
  kill(child, SIGKILL);
  waitpid(child, &status, 0);
  return crashed ? ChildFate::kFailed : ChildFate::kKilled;
}
