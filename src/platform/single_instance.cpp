/*
 * Lets one process per folder hold a lock, and has the later ones pass their command lines to it.
 * Claim alternates between trying the lock and handing over, until one succeeds or the time is up.
 * The winner listens, and its TakeCommandLine fetches one waiting message per call. Lock and
 * socket are both reached through the folder's descriptor, so that has to outlive them.
 */
#include "platform/single_instance.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <string_view>
#include <thread>
#include <utility>

#include "core/scope_guard.h"

// The running instance holds a lock on one file and listens on a socket beside it. A later start sends its
// start notice, its working folder and its arguments, each ended by a zero byte, closes its side, and gets
// one byte back when the running instance has taken them.

namespace platform {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr char kLockName[] = "QLUT 1.0.lock";
constexpr char kSocketName[] = "QLUT 1.0.socket";
constexpr auto kRetryInterval = 20ms;
constexpr auto kLongestWaitForMessage = 2s;

void Close(int& descriptor) {
  if (descriptor >= 0) close(std::exchange(descriptor, -1));
}

// Calls bind or connect. The path goes through the folder's descriptor, as an address holds few characters.
bool UseAddress(int (*call)(int, const sockaddr*, socklen_t), int socket, int folder) {
  sockaddr_un address{.sun_family = AF_UNIX};
  const std::string path = "/proc/self/fd/" + std::to_string(folder) + "/" + kSocketName;
  path.copy(address.sun_path, sizeof address.sun_path - 1);
  return call(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

bool IsPeerThisUser(int socket) {
  ucred peer{};
  socklen_t size = sizeof peer;
  return getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == geteuid();
}

void LimitWaiting(int socket, Clock::duration longest) {
  // A limit of zero would mean waiting for ever, and a deadline already past gives a negative one,
  // so at least 1 ms is set. 1.5 s becomes 1 s and 500000 microseconds. The limit holds for each
  // call, not for the whole exchange.
  const auto limit =
      std::max<std::chrono::microseconds>(std::chrono::ceil<std::chrono::microseconds>(longest), 1ms);
  const timeval time{.tv_sec = limit / 1s, .tv_usec = (limit % 1s).count()};
  setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &time, sizeof time);
  setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &time, sizeof time);
}

bool SendAll(int socket, std::string_view bytes) {
  while (!bytes.empty()) {
    // May send only a part, hence the loop. Without MSG_NOSIGNAL, a peer that has gone could end
    // this process by SIGPIPE.
    const ssize_t count = TEMP_FAILURE_RETRY(send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL));
    if (count <= 0) return false;
    bytes.remove_prefix(count);
  }
  return true;
}

// All until the peer closes its side; nothing, with errno set, if it does not.
std::optional<std::string> ReceiveAll(int socket) {
  std::string bytes;
  std::array<char, 4096> piece;
  for (;;) {
    const ssize_t count = TEMP_FAILURE_RETRY(recv(socket, piece.data(), piece.size(), 0));
    if (count < 0) return std::nullopt;
    if (count == 0) return bytes;
    bytes.append(piece.data(), count);
  }
}

std::string Encode(const CommandLine& commandLine) {
  std::string message = commandLine.startNotice + '\0' + commandLine.workingFolder.native() + '\0';
  for (const std::string& argument : commandLine.arguments) message += argument + '\0';
  return message;
}

std::optional<CommandLine> Decode(std::string_view message) {
  // The closing zero byte keeps takeText from reading past the message; two at least are needed,
  // for the notice and the folder.
  if (std::ranges::count(message, '\0') < 2 || !message.ends_with('\0')) return std::nullopt;
  const auto takeText = [&] {
    std::string text = message.data();
    message.remove_prefix(text.size() + 1);
    return text;
  };
  // Taken by itself, as the notice leads the message but the initialiser below takes the folder
  // before it.
  std::string startNotice = takeText();
  CommandLine commandLine{.workingFolder = takeText(), .startNotice = std::move(startNotice)};
  while (!message.empty()) commandLine.arguments.push_back(takeText());
  return commandLine;
}

int Listen(int folder) {
  // A socket file left by an earlier run would make bind fail. Claim comes here only with the lock
  // held, so no other holder loses its socket.
  unlinkat(folder, kSocketName, 0);
  int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  if (!UseAddress(bind, listener, folder) || listen(listener, SOMAXCONN) != 0) Close(listener);
  return listener;
}

using Outcome = SingleInstance::Outcome;

Outcome HandOverCommandLine(int folder, const CommandLine& commandLine, Clock::time_point deadline) {
  int connection = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
  const ScopeExit closeConnection([&] { Close(connection); });
  LimitWaiting(connection, deadline - Clock::now());
  if (!UseAddress(connect, connection, folder) || !IsPeerThisUser(connection)) return Outcome::kNoAnswer;
  if (!SendAll(connection, Encode(commandLine))) return Outcome::kNoAnswer;
  // Ends the message for ReceiveAll on the other side, yet leaves this side open for the answer.
  shutdown(connection, SHUT_WR);

  const std::optional<std::string> answer = ReceiveAll(connection);
  // The time ran out after the message was sent. It may still be taken, so this is not kNoAnswer,
  // on which Claim could send it again.
  if (!answer && errno == EAGAIN) return Outcome::kLeftWaiting;
  return answer && !answer->empty() ? Outcome::kHandedOver : Outcome::kNoAnswer;
}

}  // namespace

std::string StartNotice() {
  for (const char* name : {"XDG_ACTIVATION_TOKEN", "DESKTOP_STARTUP_ID"}) {
    if (const char* notice = std::getenv(name); notice && *notice) return notice;
  }
  return {};
}

SingleInstance::SingleInstance(const std::filesystem::path& folder, const CommandLine& commandLine,
                               std::chrono::milliseconds patience)
    : folder_(open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)),
      lock_(openat(folder_, kLockName, O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, S_IRUSR | S_IWUSR)) {
  // If the folder or the lock file cannot be opened, no claim is made and outcome_ keeps its
  // initial value.
  if (lock_ >= 0) outcome_ = Claim(commandLine, Clock::now() + patience);
}

SingleInstance::~SingleInstance() {
  // Comes before the lock is given up, since a successor may then put its own socket in the same
  // place.
  StopListening();
  Close(lock_);
  Close(folder_);
}

Outcome SingleInstance::Claim(const CommandLine& commandLine, Clock::time_point deadline) {
  while (flock(lock_, LOCK_EX | LOCK_NB) != 0) {
    // Locking itself failed, which says nothing of another instance, so the program runs on
    // without listening.
    if (errno != EWOULDBLOCK) return Outcome::kOnlyInstance;
    const Outcome outcome = HandOverCommandLine(folder_, commandLine, deadline);
    // No answer may mean that the holder is just starting or ending; a later round may find it
    // listening or get the lock.
    if (outcome != Outcome::kNoAnswer || Clock::now() >= deadline) return outcome;
    std::this_thread::sleep_for(kRetryInterval);
  }
  listener_ = Listen(folder_);
  return Outcome::kOnlyInstance;
}

std::optional<CommandLine> SingleInstance::TakeCommandLine() {
  for (;;) {
    int connection = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
    if (connection < 0) return std::nullopt;
    // Closing comes after the answer and is needed by the sender too, whose ReceiveAll reads until
    // this side closes.
    const ScopeExit closeConnection([&] { Close(connection); });
    if (!IsPeerThisUser(connection)) continue;

    LimitWaiting(connection, kLongestWaitForMessage);
    if (auto commandLine = Decode(ReceiveAll(connection).value_or(""))) {
      SendAll(connection, "+");
      return commandLine;
    }
  }
}

void SingleInstance::StopListening() {
  // Without a listener of its own, this instance must leave the file alone: it may belong to the
  // one that holds the lock.
  if (listener_ >= 0) unlinkat(folder_, kSocketName, 0);
  Close(listener_);
}

}  // namespace platform
