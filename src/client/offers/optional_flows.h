// What players may do besides playing: watch an advertisement for credits, share a result, invite friends. It
// belongs to one player of one backend at a time, and lets one thing at a time lie before the game.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/features.h"
#include "base/signal.h"
#include "base/task.h"
#include "client/offers/consent_state.h"
#include "client/offers/pending_reward_recovery.h"
#include "client/offers/result_card_renderer.h"
#include "client/offers/reward_presenter.h"
#include "client/offers/share_adapter.h"
#include "client/offers/study_offer_gate.h"
#include "client/player/play_records.h"
#include "client/services.h"

namespace zrv {

struct ClientConfig;

class ZrvOptionalFlows {
 public:
  // The controls that start them, which get the focus back.
  static constexpr const char* REWARD_CONTROL = "results_reward";
  static constexpr const char* SHARE_CONTROL = "results_share";
  static constexpr const char* INVITE_CONTROL = "room_invite";

  struct Parts {
    Player& player;
    ZrvAds* ads;  // null where there are none
    std::function<bool()> measurement_choice;
  };
  // All of it outlives this.
  ZrvOptionalFlows(const Services& services, const Parts& parts);

  Signal<> changed;
  Signal<std::string> result_chooser_presented;    // of this match
  Signal<std::string_view, std::string> ad_event;  // name and intent, for whoever measures
  Signal<std::string> focus_restore_requested;     // to the control of that name
  Signal<bool> interaction_lock_changed;           // something lies before the game

  // Binds them to the player who is signed in. Often, as it does only what has changed. False without one.
  bool configure(const ClientConfig& settings);
  void teardown();

  // --- The confirmed result that is shown
  bool show_result(const OnlineResult& result);
  // `preserve_invite_context`: the player is in his room.
  void leave_result(bool preserve_invite_context = false);
  // Both have to run to their end.
  Task<ShareResponse> share_result(OnlineResult result, std::string room_code = "");
  Task<bool> accept_offer();
  void retry_offer();

  ShareResponse share_invite(std::string_view join_code);
  bool privacy_options();

  // --- In every frame, and when the program goes to the background and comes back.
  void tick();
  void suspend();
  void resume();

  bool ads_enabled() const { return mode_ != AdsMode::Disabled; }
  bool locked() const { return reward_locked_ || sharing_.lock_held(); }
  // Whether another share could begin.
  bool may_share() const;
  ShareStatus last_share_status() const { return last_share_status_; }
  ConsentSnapshot consent() const { return consent_.snapshot(); }
  const ZrvRewardPresenter& rewards() const { return rewards_; }
  const ZrvShareAdapter& sharing() const { return sharing_; }

 private:
  std::string current_scope() const;
  bool open(const std::string& scope);
  Result<> open_journal(const std::string& scope);
  void apply_policy(AdsMode mode);
  bool sharing_blocks() const;
  ShareResponse tell(ShareResponse response);

  const Services services_;
  const Parts parts_;
  ZrvConsentState consent_;
  ZrvPendingRewardRecovery pending_;
  const ZrvResultCardRenderer renderer_;
  ZrvRewardPresenter rewards_;
  ZrvShareAdapter sharing_;
  ZrvStudyOfferGate study_;

  std::string scope_;  // backend and player; empty: nobody
  bool production_ = false;
  AdsMode mode_ = AdsMode::Disabled;
  std::optional<BackendConfig> config_;
  std::int64_t config_ms_ = -1;
  bool consent_requested_ = false;
  std::string result_key_;  // match and hash of the result that is shown; empty: none
  bool reward_locked_ = false;
  ShareStatus last_share_status_ = ShareStatus::none;
  std::string shared_match_;  // until its share sheet opens
  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
