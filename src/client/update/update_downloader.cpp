#include "client/update/update_downloader.h"

#include <system_error>
#include <utility>
#include <vector>

#include "base/main_loop.h"

namespace zrv {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t SHOWN_DIGITS = 16;  // of the digest, in names

std::string name_of(const UpdateInfo& info, std::string_view ending) {
  return std::string(ZrvUpdateDownloader::DIR) + "/zrv-" + std::to_string(info.version_code) + "-" +
         info.sha256.substr(0, SHOWN_DIGITS) + std::string(ending);
}

// -1 when there is none.
std::int64_t size_of(const fs::path& file) {
  std::error_code error;
  const std::uintmax_t size = fs::file_size(file, error);
  return error ? -1 : static_cast<std::int64_t>(size);
}

std::string digits(Sha256 digest) {
  return hex(digest.finish());
}

}  // namespace

std::string ZrvUpdateDownloader::part_path(const UpdateInfo& info) {
  return name_of(info, ".apk.part");
}
std::string ZrvUpdateDownloader::apk_path(const UpdateInfo& info) {
  return name_of(info, ".apk");
}

bool ZrvUpdateDownloader::end(bool ok, std::string code, State state) {
  state_ = state;
  code_ = code;
  finished.emit(ok, std::move(code));
  return ok;
}

bool ZrvUpdateDownloader::fail(std::string code, bool drop_part) {
  part_.close();
  if (drop_part) files_.remove(part_path(info_));
  return end(false, std::move(code), State::failed);
}

// A file name changes with every published package: only this one's stay.
void ZrvUpdateDownloader::prune_others() {
  for (const std::string& name : files_.list(DIR)) {
    const std::string path = std::string(DIR) + "/" + name;
    if (path != part_path(info_) && path != apk_path(info_)) files_.remove(path);
  }
}

Task<bool> ZrvUpdateDownloader::start(UpdateInfo info) {
  if (busy()) co_return false;
  info_ = std::move(info);
  if (!info_.ok || !ZrvUpdateManifest::allowed_url(info_.url))
    co_return end(false, "untrusted_url", State::failed);
  const int token = ++token_;
  total_ = info_.size_bytes;
  received_ = 0;
  final_path_.clear();
  code_.clear();
  if (!make_folders(files_.path(DIR), Access::owner)) co_return fail("storage", false);
  prune_others();
  const bool missing = co_await find_package(token);
  if (!missing) co_return current(token) && state_ == State::ready;
  state_ = State::downloading;
  const bool resumed = co_await resume_part(token);
  if (!resumed) co_return false;
  const bool received = co_await receive(token);
  if (!received) co_return false;
  const bool sound = co_await verify(token);
  co_return sound;
}

// A package that was finished earlier needs no network. True when there is none.
Task<bool> ZrvUpdateDownloader::find_package(int token) {
  const std::string name = apk_path(info_);
  if (!files_.exists(name)) co_return true;
  state_ = State::verifying;
  const Result<Sha256> digest = co_await read_back(name, total_, token);
  if (!current(token)) co_return false;
  if (digest.code() == "storage") co_return fail("storage", false);
  if (!digest || digits(*digest) != info_.sha256) {
    files_.remove(name);
    co_return true;
  }
  received_ = total_;
  final_path_ = files_.path(name);
  progress.emit(total_, total_);
  end(true, "ok", State::ready);
  co_return false;
}

Task<bool> ZrvUpdateDownloader::resume_part(int token) {
  const std::string name = part_path(info_);
  digest_ = Sha256();
  const std::int64_t size = size_of(files_.path(name));
  if (size > total_) files_.remove(name);
  if (size > 0 && size <= total_) {
    const Result<Sha256> digest = co_await read_back(name, size, token);
    if (!current(token)) co_return false;
    if (!digest) co_return fail(std::string(digest.code()), false);
    digest_ = *digest;
    received_ = size;
  }
  if (!open_part(false)) co_return fail("storage", false);
  progress.emit(received_, total_);
  co_return current(token);
}

bool ZrvUpdateDownloader::open_part(bool anew) {
  part_.close();
  part_.clear();
  part_.open(files_.path(part_path(info_)), std::ios::binary | (anew ? std::ios::trunc : std::ios::app));
  return part_.is_open();
}

bool ZrvUpdateDownloader::take(std::string_view piece, bool restart, int token) {
  const auto refuse = [this](const char* reason) {
    abort_reason_ = reason;
    return false;
  };
  if (!current(token) || !part_.is_open()) return false;
  if (restart && received_ > 0) {
    received_ = 0;
    digest_ = Sha256();
    if (!open_part(true)) return refuse("storage");
  }
  if (received_ + static_cast<std::int64_t>(piece.size()) > total_) return refuse("size_mismatch");
  part_.write(piece.data(), static_cast<std::streamsize>(piece.size()));
  if (!part_.flush()) return refuse("storage");
  digest_.add(piece);
  received_ += static_cast<std::int64_t>(piece.size());
  progress.emit(received_, total_);
  return true;
}

Task<bool> ZrvUpdateDownloader::receive(int token) {
  if (received_ < total_) {
    abort_reason_.clear();
    Task<std::string> fetching = transport_.fetch(
        info_.url, received_,
        [this, token](std::string_view piece, bool restart) { return take(piece, restart, token); });
    std::string code = co_await std::move(fetching);
    if (!current(token)) co_return false;
    if (!abort_reason_.empty()) code = abort_reason_;
    if (code != "ok") co_return fail(code, code == "size_mismatch");
  }
  part_.close();
  if (part_.fail()) co_return fail("storage", false);
  co_return true;
}

Task<bool> ZrvUpdateDownloader::verify(int token) {
  const std::string part = part_path(info_);
  state_ = State::verifying;
  if (received_ != total_) co_return fail("size_mismatch", true);
  if (digits(digest_) != info_.sha256) co_return fail("bad_hash", true);
  const Result<Sha256> stored = co_await read_back(part, total_, token);
  if (!current(token)) co_return false;
  if (!stored) co_return fail(std::string(stored.code()), stored.code() == "size_mismatch");
  if (digits(*stored) != info_.sha256) co_return fail("bad_hash", true);
  std::error_code error;
  const fs::path package = files_.path(apk_path(info_));
  fs::rename(files_.path(part), package, error);
  if (error) co_return fail("storage", false);
  final_path_ = package;
  co_return end(true, "ok", State::ready);
}

Task<Result<Sha256>> ZrvUpdateDownloader::read_back(std::string name, std::int64_t size, int token) {
  const fs::path path = files_.path(name);
  std::ifstream file(path, std::ios::binary);
  if (!file.is_open()) co_return Failure{"storage"};
  if (size_of(path) != size) co_return Failure{"size_mismatch"};
  Sha256 digest;
  std::vector<char> piece(CHUNK_BYTES_PER_FRAME);
  for (std::int64_t left = size; left > 0;) {
    const auto wanted = static_cast<std::streamsize>(std::min<std::int64_t>(left, std::ssize(piece)));
    if (!file.read(piece.data(), wanted)) co_return Failure{"storage"};
    digest.add({piece.data(), static_cast<std::size_t>(wanted)});
    left -= wanted;
    co_await loop_.next_frame();
    if (!current(token)) co_return Failure{"storage"};
  }
  if (size_of(path) != size) co_return Failure{"size_mismatch"};
  co_return digest;
}

void ZrvUpdateDownloader::pause() {
  if (!busy()) return;
  ++token_;
  part_.close();
  end(false, "paused", State::paused);
}

void ZrvUpdateDownloader::cancel(const UpdateInfo& info) {
  ++token_;
  part_.close();
  if (!info.sha256.empty()) files_.remove(part_path(info));
  state_ = State::idle;
  code_ = "cancelled";
  received_ = 0;
  final_path_.clear();
}

}  // namespace zrv
