/*
 * Runs the desktop's file dialogue as a process of its own and reads the chosen path from its
 * output through a pipe. open() starts the first program that is found and can be started;
 * answer() then gathers what has come so far, without holding up the frame, until the pipe ends.
 * close() resets everything, so that another dialogue can be opened.
 */
#include "client/shop/cosmetics/photo_picker.h"

#include <array>
#include <cerrno>
#include <csignal>
#include <filesystem>
#include <vector>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/files.h"

// Handed on to the dialogue, which finds the player's desktop session through it.
extern char** environ;

namespace zrv {
namespace {

constexpr std::size_t LONGEST_PATH = 4096;
constexpr const char* TITLE = "Pick a head-and-shoulders photo";

struct Dialogue {
  const char* program;
  std::vector<std::string> words;
};

const std::array<Dialogue, 2>& dialogues() {
  // The two want their filters the other way round: name first for zenity, patterns first for
  // kdialog. No shell comes between, so stars and bars arrive as they are.
  static const std::array<Dialogue, 2> ALL{
      {{"zenity",
        {"--file-selection", std::string("--title=") + TITLE,
         "--file-filter=Photos | *.png *.jpg *.jpeg *.webp"}},
       {"kdialog", {"--title", TITLE, "--getopenfilename", ".", "*.png *.jpg *.jpeg *.webp|Photos"}}}};
  return ALL;
}

// Its process, with its output going into `output`; -1 when it can't be started.
int start(const std::string& program, const std::vector<std::string>& words, int output) {
  std::vector<char*> arguments{const_cast<char*>(program.c_str())};
  for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
  arguments.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
  pid_t process = -1;
  const int failed = posix_spawn(&process, program.c_str(), &actions, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  return failed ? -1 : process;
}

}  // namespace

bool PhotoPicker::open(const Features& features) {
  if (process_ >= 0) return true;
  if (features.web || features.mobile) return false;
  for (const Dialogue& dialogue : dialogues()) {
    const auto program = find_program(dialogue.program);
    std::array<int, 2> ends{};
    if (!program || pipe2(ends.data(), O_CLOEXEC) != 0) continue;
    // Our copy of the writing end has to be closed after the start, or read() would never report
    // the end of the output.
    process_ = start(program->string(), dialogue.words, ends[1]);
    ::close(ends[1]);
    output_ = ends[0];
    fcntl(output_, F_SETFL, O_NONBLOCK);
    if (process_ >= 0) return true;
    close();
  }
  return false;
}

std::optional<std::string> PhotoPicker::answer() {
  if (process_ < 0) return std::nullopt;
  std::array<char, 512> part{};
  for (;;) {
    const ssize_t size = read(output_, part.data(), part.size());
    if (size < 0 && errno == EINTR) continue;
    if (size < 0 && errno == EAGAIN) return std::nullopt;
    if (size <= 0) break;
    // Goes on emptying the pipe when the text is too long, but keeps no more than 4096 + 512
    // characters of it.
    if (written_.size() <= LONGEST_PATH) written_.append(part.data(), static_cast<std::size_t>(size));
  }
  while (!written_.empty() && written_.back() == '\n') written_.pop_back();
  // Measured without the line break, so a path of exactly 4096 still passes. Taken before close(),
  // which clears the text.
  std::string chosen = written_.size() <= LONGEST_PATH ? std::move(written_) : std::string();
  close();
  return chosen;
}

// The dialogue goes with the screen that asked for it.
void PhotoPicker::close() {
  if (process_ >= 0) {
    kill(process_, SIGTERM);
    waitpid(process_, nullptr, 0);
  }
  if (output_ >= 0) ::close(output_);
  process_ = output_ = -1;
  written_.clear();
}

}  // namespace zrv
