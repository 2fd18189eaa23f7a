// For tests of debug builds: what the server made of the first commands that reached it, in a file.
#pragma once

#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <optional>
#include <thread>

#include "base/json.h"

namespace zrv {

// Writes on a thread of its own. Of lists that come faster than the disk takes them only the newest is
// written.
class ZrvCommandTraceWriter {
 public:
  explicit ZrvCommandTraceWriter(std::filesystem::path destination);
  // Writes what is still pending.
  ~ZrvCommandTraceWriter();
  ZrvCommandTraceWriter(const ZrvCommandTraceWriter&) = delete;
  ZrvCommandTraceWriter& operator=(const ZrvCommandTraceWriter&) = delete;

  void enqueue(Json records);

 private:
  void run();

  const std::filesystem::path destination_;
  std::mutex mutex_;  // guards the two below
  std::optional<Json> pending_;
  bool stopping_ = false;
  std::condition_variable wake_;
  std::thread worker_;
};

class CommandTrace {
 public:
  static constexpr std::size_t MAX_RECORDS = 256;

  // Only files below `artifacts` are written; without a path, or with another one, nothing is traced.
  void start(const std::filesystem::path& path, const std::filesystem::path& artifacts);
  bool wanted() const { return writer_ && records_.size() < MAX_RECORDS; }
  void add(Json record);

 private:
  Json records_ = Json::array();
  std::optional<ZrvCommandTraceWriter> writer_;
};

}  // namespace zrv
