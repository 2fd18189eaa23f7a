// Keeps a newer package of the game on the device, whole or not at all: what has come is resumed, and only
// what has the published size and digest, both as it came and as it was stored, becomes a package.
#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string>
#include <string_view>

#include "base/files.h"
#include "base/hash.h"
#include "base/result.h"
#include "base/signal.h"
#include "client/update/update_http.h"
#include "client/update/update_manifest.h"

namespace zrv {

class ZrvUpdateDownloader {
 public:
  static constexpr std::string_view DIR = "updates";
  static constexpr std::size_t CHUNK_BYTES_PER_FRAME = 1048576;  // read back from storage

  enum class State : std::uint8_t { idle, downloading, verifying, paused, failed, ready };

  // `files` are the player's.
  ZrvUpdateDownloader(MainLoop& loop, Files& files, const ZrvVersion& running, HttpDetour detour = {})
      : loop_(loop), files_(files), transport_(loop, running, std::move(detour)) {}

  Signal<std::int64_t, std::int64_t> progress;  // bytes that are there, and of how many
  Signal<bool, std::string> finished;           // whether it is ready, and the code

  State state() const { return state_; }
  const std::string& code() const { return code_; }  // of the last outcome
  std::int64_t received() const { return received_; }
  std::int64_t total() const { return total_; }
  const std::filesystem::path& final_path() const { return final_path_; }  // empty until it is ready
  bool busy() const { return state_ == State::downloading || state_ == State::verifying; }

  // True when the package is ready. Nothing happens while another one runs.
  Task<bool> start(UpdateInfo info);
  void pause();
  // Also deletes what has come of it.
  void cancel(const UpdateInfo& info);

  // Names of the player's files.
  static std::string part_path(const UpdateInfo& info);
  static std::string apk_path(const UpdateInfo& info);

 private:
  bool current(int token) const { return token == token_; }
  bool end(bool ok, std::string code, State state);
  bool fail(std::string code, bool drop_part);
  void prune_others();
  bool open_part(bool anew);
  bool take(std::string_view piece, bool restart, int token);
  // Hashes a stored file that should have that size: "storage" or "size_mismatch" when it can't be.
  Task<Result<Sha256>> read_back(std::string name, std::int64_t size, int token);
  // Each of these has ended the download when it answers false.
  Task<bool> find_package(int token);
  Task<bool> resume_part(int token);
  Task<bool> receive(int token);
  Task<bool> verify(int token);

  MainLoop& loop_;
  Files& files_;
  ZrvUpdateHttp transport_;
  UpdateInfo info_;
  State state_ = State::idle;
  std::string code_;
  std::int64_t received_ = 0;
  std::int64_t total_ = 0;
  std::filesystem::path final_path_;

  int token_ = 0;  // a flow that finds another one after a wait gives up
  std::ofstream part_;
  Sha256 digest_;             // of all that the partial file holds
  std::string abort_reason_;  // why a piece was refused
};

}  // namespace zrv
