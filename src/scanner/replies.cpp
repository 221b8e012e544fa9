/*
 * Writes the answers of the scanner's program as lines of tab-separated fields, and the samples as
 * raw bytes after a line that counts them. Everything goes through Write to a copy of the standard
 * output, which the constructor takes before it redirects the original.
 */
#include "scanner/replies.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

Replies::Replies() : channel_(fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, 0)) {
  dup2(STDERR_FILENO, STDOUT_FILENO);
  // Blocked rather than ignored, because drivers reset its handler.
  sigset_t brokenPipe;
  sigemptyset(&brokenPipe);
  sigaddset(&brokenPipe, SIGPIPE);
  // Threads inherit this mask from the one that starts them, so those that write must be started
  // later.
  pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
}

void Replies::Send(scan::Reply reply, const std::vector<std::string>& fields) const {
  std::string line(1, static_cast<char>(reply));
  for (std::string field : fields) {
    // A tab or line end within a field would split it for the reader.
    std::ranges::replace_if(
        field, [](unsigned char letter) { return letter < ' '; }, ' ');
    line += scan::kFieldSeparator + field;
  }
  line += '\n';
  Write(line.data(), line.size());
}

void Replies::SendNumbers(scan::Reply reply, const std::vector<int>& numbers) const {
  std::vector<std::string> fields;
  for (const int number : numbers) fields.push_back(std::to_string(number));
  Send(reply, fields);
}

void Replies::SendRows(std::span<const uint8_t> samples) const {
  SendNumbers(scan::Reply::kRows, {static_cast<int>(samples.size())});
  Write(samples.data(), samples.size());
}

void Replies::HangUp() const {
  shutdown(channel_, SHUT_WR);
}

void Replies::Write(const void* bytes, size_t count) const {
  for (size_t done = 0; done < count;) {
    const ssize_t written = write(channel_, static_cast<const char*>(bytes) + done, count - done);
    // An interrupted write adds nothing and is tried again; any other error drops the rest.
    if (written < 0 && errno != EINTR) return;
    done += std::max<ssize_t>(written, 0);
  }
}
