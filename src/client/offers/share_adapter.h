// Hands a picture of a result, or the code of a room, to the system's share sheet. The system tells when the
// sheet is open and when the game is in front again, never whether anything was sent. One at a time; when the
// system doesn't say how it ended, the next one waits until the game comes to the front.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/signal.h"
#include "base/task.h"
#include "client/offers/result_card_renderer.h"

namespace zrv {

class MainLoop;
class ZrvPlatform;

enum class ShareState : std::uint8_t { idle, preparing, awaiting_chooser, quarantined };
constexpr std::array<std::string_view, 4> names_of(ShareState) {
  return {"idle", "preparing", "awaiting_chooser", "quarantined"};
}

enum class ShareStatus : std::uint8_t {
  none,     // nothing was shared yet
  pending,  // the sheet is open, or about to
  settled,  // the player is back already
  busy,
  quarantined,
  rejected,
  unavailable,
  failed
};

struct ShareResponse {
  ShareStatus status = ShareStatus::none;
  std::string_view reason = {};  // empty on success
  bool ok() const { return status == ShareStatus::pending || status == ShareStatus::settled; }
};

// What became of a share, as far as the system told.
struct ShareNote {
  enum class Kind : std::uint8_t {
    presented,
    failed,
    resumed_unknown,  // the sheet was open, and the game is back
    watchdog_unresolved,
    quarantine_reconciled
  };
  Kind kind = Kind::presented;
  int generation = 0;
  bool had_room_code = false;
};

class ZrvShareAdapter {
 public:
  static constexpr std::int64_t WATCHDOG_MS = 60000;
  static constexpr std::size_t HISTORY = 8;

  // `platform` is null where there is none. All of it outlives this.
  ZrvShareAdapter(MainLoop& loop, ZrvPlatform* platform, const ZrvResultCardRenderer& renderer);

  Signal<> changed;
  Signal<> chooser_presented;                   // the sheet is open
  Signal<std::string> focus_restore_requested;  // to the control that started it
  Signal<bool> interaction_lock_changed;        // the sheet lies before the game

  // `focus_id` names the control that starts it. The card takes some frames; leave_context() drops it.
  Task<ShareResponse> begin_share(ResultProjection result, std::string room_code, std::string focus_id);
  ShareResponse begin_invite(std::string_view room_code, std::string focus_id);
  // In every frame, but after the system has said that the game is back.
  void advance();
  // The screen that started it is gone.
  void leave_context();

  ShareState state() const { return state_; }
  bool lock_held() const { return lock_held_; }
  bool unresolved_native() const { return unresolved_; }  // the system has not said how the last one ended
  const std::deque<ShareNote>& history() const { return history_; }  // the newest last

  // Whether there is a sheet that takes this: "share_png" or "share_invite".
  bool can(std::string_view method) const;

 private:
  ShareResponse blocked() const;
  void prepare(std::string focus_id);
  ShareResponse refuse(ShareStatus status, std::string_view reason);
  ShareResponse invoke(std::string_view method, std::string_view missing, const std::function<void()>& call);
  void take_outcome(const std::string& outcome);
  void take_resume();
  void settle(ShareNote::Kind kind, bool restore_focus);
  void quarantine();
  void note(ShareNote::Kind kind);
  void hold_lock(bool held);

  MainLoop& loop_;
  ZrvPlatform* const platform_;
  const ZrvResultCardRenderer& renderer_;
  ShareState state_ = ShareState::idle;
  int generation_ = 0;  // a share that finds another one after a wait was dropped
  int called_ = 0;      // the generation that went to the system last
  std::int64_t invoked_ms_ = 0;
  bool unresolved_ = false;
  bool presented_ = false;
  bool failed_ = false;
  bool lock_held_ = false;
  std::string focus_id_;
  std::string room_code_;
  std::deque<ShareNote> history_;
  std::vector<Connection> connections_;
};

}  // namespace zrv
