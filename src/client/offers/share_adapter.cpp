#include "client/offers/share_adapter.h"

#include <utility>

#include "base/base64.h"
#include "base/main_loop.h"
#include "client/device/platform.h"
#include "client/offers/png_file.h"
#include "client/player/play_records.h"

namespace zrv {
namespace {

constexpr std::string_view PRODUCT = "Zorvane";
constexpr std::size_t MAX_PNG = std::size_t{3} << 20;

}  // namespace

ZrvShareAdapter::ZrvShareAdapter(MainLoop& loop, ZrvPlatform* platform, const ZrvResultCardRenderer& renderer)
    : loop_(loop), platform_(platform), renderer_(renderer) {
  if (!platform) return;
  connections_.push_back(platform->share_outcome.connect([this](const auto& value) { take_outcome(value); }));
  connections_.push_back(platform->platform_resumed.connect([this] { take_resume(); }));
}

bool ZrvShareAdapter::can(std::string_view method) const {
  return ZrvNativeMethods::supports(platform_, method);
}

// --- Starting one

// Why none can begin now.
ShareResponse ZrvShareAdapter::blocked() const {
  if (state_ == ShareState::preparing || state_ == ShareState::awaiting_chooser)
    return {ShareStatus::busy, "share_in_progress"};
  if (state_ == ShareState::quarantined && unresolved_)
    return {ShareStatus::quarantined, "native_operation_unresolved"};
  return {};
}

void ZrvShareAdapter::prepare(std::string focus_id) {
  ++generation_;
  focus_id_ = std::move(focus_id);
  state_ = ShareState::preparing;
  changed.emit();
}

ShareResponse ZrvShareAdapter::refuse(ShareStatus status, std::string_view reason) {
  if (state_ == ShareState::preparing) state_ = ShareState::idle;
  changed.emit();
  return {status, reason};
}

Task<ShareResponse> ZrvShareAdapter::begin_share(ResultProjection result, std::string room_code,
                                                 std::string focus_id) {
  constexpr ShareResponse DROPPED{ShareStatus::rejected, "stale_context"};
  if (const ShareResponse why = blocked(); !why.reason.empty()) co_return why;
  prepare(std::move(focus_id));
  const int generation = generation_;
  const auto png = co_await renderer_.render(std::move(result));
  if (generation != generation_) co_return DROPPED;
  if (!png) co_return refuse(ShareStatus::rejected, png.code());
  if (png->size() > MAX_PNG) co_return refuse(ShareStatus::rejected, "raw_size_out_of_range");
  PngCheck check(*png, ZrvResultCardRenderer::WIDTH, ZrvResultCardRenderer::HEIGHT);
  std::optional<bool> sound = check.step();
  while (!sound) {
    co_await loop_.next_frame();
    if (generation != generation_) co_return DROPPED;
    sound = check.step();
  }
  if (!*sound) co_return refuse(ShareStatus::rejected, "invalid_png");
  room_code_ = normalize_room_code(room_code);
  if (room_code_.empty() && !room_code.empty()) co_return refuse(ShareStatus::rejected, "invalid_room_code");
  const std::string text = std::string(PRODUCT) + (room_code_.empty() ? "" : " - Room " + room_code_);
  const auto share = [&] { platform_->share_png(to_base64(*png), text); };
  co_return invoke("share_png", "bridge_missing_share_png", share);
}

ShareResponse ZrvShareAdapter::begin_invite(std::string_view room_code, std::string focus_id) {
  if (const ShareResponse why = blocked(); !why.reason.empty()) return why;
  const std::string code = normalize_room_code(room_code);
  if (code.empty()) return refuse(ShareStatus::rejected, "invalid_room_code");
  prepare(std::move(focus_id));
  room_code_ = code;
  return invoke("share_invite", "bridge_missing_share_invite", [&] { platform_->share_invite(code); });
}

// The system may tell the outcome, and even that the player is back, during the call.
ShareResponse ZrvShareAdapter::invoke(std::string_view method, std::string_view missing,
                                      const std::function<void()>& call) {
  if (!platform_) return refuse(ShareStatus::unavailable, "no_bridge");
  if (!can(method)) return refuse(ShareStatus::unavailable, missing);
  const int generation = called_ = generation_;
  state_ = ShareState::awaiting_chooser;
  presented_ = failed_ = false;
  invoked_ms_ = loop_.clock().ms();
  hold_lock(true);
  if (generation != generation_) {  // whoever heard of the lock has left
    state_ = ShareState::idle;
    return refuse(ShareStatus::rejected, "stale_context");
  }
  unresolved_ = true;
  call();
  if (failed_) return refuse(ShareStatus::failed, "native_share_failed");
  if (state_ == ShareState::quarantined)
    return refuse(ShareStatus::quarantined, "native_operation_unresolved");
  if (state_ == ShareState::idle) return {ShareStatus::settled};
  changed.emit();
  return {ShareStatus::pending};
}

// --- What the system tells

void ZrvShareAdapter::take_outcome(const std::string& outcome) {
  if (state_ != ShareState::awaiting_chooser) return;
  if (outcome == "failed") {
    if (presented_) return quarantine();
    failed_ = true;
    return settle(ShareNote::Kind::failed, false);
  }
  if (outcome != "presented" || presented_) return;
  presented_ = true;
  note(ShareNote::Kind::presented);
  chooser_presented.emit();
  changed.emit();
}

void ZrvShareAdapter::take_resume() {
  if (state_ == ShareState::awaiting_chooser && presented_)
    settle(ShareNote::Kind::resumed_unknown, called_ == generation_);
  else if (state_ == ShareState::quarantined)
    settle(ShareNote::Kind::quarantine_reconciled, false);
}

void ZrvShareAdapter::advance() {
  if (state_ != ShareState::awaiting_chooser || loop_.clock().ms() - invoked_ms_ < WATCHDOG_MS) return;
  note(ShareNote::Kind::watchdog_unresolved);
  quarantine();
}

void ZrvShareAdapter::leave_context() {
  ++generation_;
  if (state_ == ShareState::preparing) {
    state_ = ShareState::idle;
    changed.emit();
  }
  if (state_ == ShareState::awaiting_chooser) quarantine();
}

void ZrvShareAdapter::settle(ShareNote::Kind kind, bool restore_focus) {
  const int generation = generation_;
  unresolved_ = presented_ = false;
  state_ = ShareState::idle;
  note(kind);
  hold_lock(false);
  if (restore_focus && generation == generation_ && state_ == ShareState::idle && !focus_id_.empty())
    focus_restore_requested.emit(std::string(focus_id_));
  changed.emit();
}

void ZrvShareAdapter::quarantine() {
  state_ = ShareState::quarantined;
  hold_lock(false);
  changed.emit();
}

void ZrvShareAdapter::note(ShareNote::Kind kind) {
  history_.push_back({kind, called_, !room_code_.empty()});
  if (history_.size() > HISTORY) history_.pop_front();
}

void ZrvShareAdapter::hold_lock(bool held) {
  if (std::exchange(lock_held_, held) != held) interaction_lock_changed.emit(held);
}

}  // namespace zrv
