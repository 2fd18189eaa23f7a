#include "client/update/update_flow.h"

#include <algorithm>
#include <charconv>

#include "client/device/platform.h"
#include "client/device/version.h"
#include "client/update/update_check.h"

namespace zrv {
namespace {

// clang-format off
struct Trouble { std::string_view code, text; };  // "%" stands for the download site
constexpr Trouble TROUBLES[] = {
  {"bad_hash",      "The download didn't match the published checksum, so it was deleted. Try again."},
  {"size_mismatch", "The download was the wrong size, so it was deleted. Try again."},
  {"untrusted_url", "This update isn't hosted on %, so it was blocked."},
  {"network",       "The download stopped. Check your connection; it resumes where it left off."},
  {"storage",       "There isn't enough free space to save the update."},
  {"check_failed",  "Couldn't reach %. Try again later."},
  {"not_newer",     "That download isn't newer than this version."},
  {"wrong_package", "That file isn't Zorvane, so it wasn't installed."},
  {"not_apk",       "That file isn't an Android app, so it wasn't installed."},
  {"no_installer",  "Android's installer didn't open. Download the update from % instead."},
};
// clang-format on

// Of "zrv-<code>-<digest>.apk"; nothing for other names.
std::optional<std::int64_t> code_in(std::string_view name) {
  const std::size_t first = name.find('-');
  const std::size_t second = first == name.npos ? first : name.find('-', first + 1);
  if (second == name.npos) return std::nullopt;
  std::int64_t code = 0;
  const char* end = name.data() + second;
  const auto read = std::from_chars(name.data() + first + 1, end, code);
  return read.ec == std::errc() && read.ptr == end ? std::optional(code) : std::nullopt;
}

}  // namespace

std::string ZrvUpdateFlow::error_text(std::string_view code) {
  const auto* trouble = std::ranges::find(TROUBLES, code, &Trouble::code);
  std::string text = trouble != std::end(TROUBLES) ? std::string(trouble->text)
                     : code.starts_with("http_")   ? "% returned an error. Try again later."
                                                   : "The update failed. Try again later.";
  if (const std::size_t at = text.find('%'); at != text.npos) text.replace(at, 1, ZrvUpdateManifest::HOST);
  return text;
}

ZrvUpdateFlow::ZrvUpdateFlow(ZrvUpdateCheck& check, ZrvUpdateDownloader& downloader, Files& files,
                             const ZrvVersion& running, ZrvPlatform* platform)
    : check_(check), downloader_(downloader), files_(files), running_(running), platform_(platform) {
  connections_.push_back(check.checked.connect([this](bool) {
    if (check_.fetched() && state_ != State::checking) offer(check_.manifest());
  }));
  connections_.push_back(downloader.finished.connect([this](bool ok, const std::string& code) {
    ok ? enter(State::ready) : code == "paused" ? enter(State::paused) : enter(State::failed, code);
  }));
  if (!platform) return;
  connections_.push_back(
      platform->update_install.connect([this](const std::string& outcome) { take_outcome(outcome); }));
  connections_.push_back(platform->platform_resumed.connect([this] { resumed(); }));
}

void ZrvUpdateFlow::enter(State state, std::string error) {
  state_ = state;
  error_ = std::move(error);
  changed.emit();
}

bool ZrvUpdateFlow::can_hand_over() const {
  return std::ranges::all_of(
      std::initializer_list<std::string_view>{"install_update", "can_install_updates",
                                              "open_install_settings"},
      [this](std::string_view method) { return ZrvNativeMethods::supports(platform_, method); });
}

bool ZrvUpdateFlow::may_install() const {
  return can_hand_over() && platform_->can_install_updates();
}

void ZrvUpdateFlow::offer(const Json& manifest) {
  if (downloader_.busy()) return;
  info_ = ZrvUpdateManifest::parse(manifest, running_);
  if (info_.code == "invalid_manifest") return enter(State::failed, "check_failed");
  if (!info_.newer) return enter(State::up_to_date);
  if (!info_.ok || !can_hand_over()) return enter(State::website, std::string(info_.code));
  const bool begun = files_.exists(ZrvUpdateDownloader::part_path(info_));
  enter(begun ? State::paused : State::available);
}

void ZrvUpdateFlow::check_now() {
  if (state_ == State::downloading || state_ == State::installing || state_ == State::checking) return;
  enter(State::checking);
  tasks_.run(ask());
}

Task<> ZrvUpdateFlow::ask() {
  co_await check_.check(true);
  if (state_ == State::checking) offer(check_.fetched() ? check_.manifest() : Json());
}

void ZrvUpdateFlow::start_download() {
  if (!info_.ok || !can_hand_over() || downloader_.busy()) return;
  enter(State::downloading);
  const auto download = [](ZrvUpdateDownloader& downloader, UpdateInfo info) -> Task<> {
    co_await downloader.start(std::move(info));
  };
  tasks_.run(download(downloader_, info_));
}

void ZrvUpdateFlow::cancel() {
  downloader_.cancel(info_);
  enter(info_.ok ? State::available : State::idle);
}

// --- The system's installer

void ZrvUpdateFlow::install() {
  const bool waits = state_ == State::ready || state_ == State::needs_permission;
  if (!waits || downloader_.final_path().empty()) return;
  if (!may_install()) return enter(State::needs_permission);
  enter(State::installing);
  platform_->install_update(std::filesystem::absolute(downloader_.final_path()).string(), info_.sha256);
}

void ZrvUpdateFlow::open_install_settings() {
  if (can_hand_over()) platform_->open_install_settings();
}

void ZrvUpdateFlow::take_outcome(std::string_view outcome) {
  constexpr std::string_view FAILED = "failed:";
  if (outcome == "presented") return;
  if (outcome == "permission_required") return enter(State::needs_permission);
  if (outcome.starts_with(FAILED)) outcome.remove_prefix(FAILED.size());
  enter(State::failed, std::string(outcome));
}

void ZrvUpdateFlow::resumed() {
  const bool allowed_now = state_ == State::needs_permission && may_install();
  if (allowed_now || state_ == State::installing) enter(State::ready);
}

void ZrvUpdateFlow::prune_installed() {
  for (const std::string& name : files_.list(ZrvUpdateDownloader::DIR))
    if (const auto code = code_in(name); code && *code <= running_.code())
      files_.remove(std::string(ZrvUpdateDownloader::DIR) + "/" + name);
}

}  // namespace zrv
