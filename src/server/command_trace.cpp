/*
 * Keeps a growing list of records and has a second thread write it to one file. CommandTrace
 * belongs to the caller's thread and hands over a full copy of the list after each record. The
 * writer shares just the pending list and the stop flag with its thread, both under the mutex.
 */
#include "server/command_trace.h"

#include <algorithm>
#include <utility>

#include "base/files.h"
#include "base/log.h"

namespace zrv {

namespace fs = std::filesystem;

namespace {

// Compares the paths part by part, so "artifacts/../elsewhere" is not inside.
bool inside(const fs::path& folder, const fs::path& path) {
  // The added empty part ends the path in a separator, and parent_path() takes just that away. So
  // "artifacts" and "artifacts/" give the same parts, and the folder's own name isn't lost.
  const fs::path outer = fs::absolute(folder / "").lexically_normal().parent_path();
  const fs::path inner = fs::absolute(path).lexically_normal();
  const auto [end, at] = std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end());
  return end == outer.end() && at != inner.end();
}

}  // namespace

// The thread starts here, so worker_ has to stay the last member: run() uses the others at once.
ZrvCommandTraceWriter::ZrvCommandTraceWriter(fs::path destination)
    : destination_(std::move(destination)), worker_([this] { run(); }) {}

ZrvCommandTraceWriter::~ZrvCommandTraceWriter() {
  {
    const std::scoped_lock lock(mutex_);
    stopping_ = true;
  }
  wake_.notify_one();
  worker_.join();
}

void ZrvCommandTraceWriter::enqueue(Json records) {
  {
    const std::scoped_lock lock(mutex_);
    pending_ = std::move(records);
  }
  wake_.notify_one();
}

void ZrvCommandTraceWriter::run() {
  for (;;) {
    std::unique_lock lock(mutex_);
    wake_.wait(lock, [this] { return pending_ || stopping_; });
    // Taken under the lock but written after it is released, so enqueue() never waits for the
    // disk.
    const std::optional<Json> records = std::exchange(pending_, std::nullopt);
    lock.unlock();
    // Nothing pending means the wait ended because of stopping_. A list that is still pending at
    // that time is written first, and the next round ends the thread.
    if (!records) return;
    if (!write_file(destination_, to_text(*records))) log_error("debug command trace write failed");
  }
}

void CommandTrace::start(const fs::path& path, const fs::path& artifacts) {
  if (!path.empty() && !artifacts.empty() && inside(artifacts, path)) writer_.emplace(path);
}

void CommandTrace::add(Json record) {
  // Call it only while wanted() is true, since writer_ is used unchecked. Each list holds all
  // earlier records too, so one that is skipped loses nothing.
  records_.push_back(std::move(record));
  writer_->enqueue(records_);
}

}  // namespace zrv
