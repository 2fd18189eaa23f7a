// The offer after an online match: watch an advertisement, get credits. The client never grants anything. It
// has the reward reserved, shows the advertisement, and asks until the backend, which hears of it from the ad
// network, has given it. What was reserved stands in a journal first, so that it comes after a crash, too.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/features.h"
#include "base/signal.h"
#include "base/task.h"
#include "client/player/account_records.h"

namespace zrv {

class Clock;
class ZrvAds;
class ZrvApiClient;
class ZrvConsentState;
class ZrvPendingRewardRecovery;
struct OnlineResult;
struct RewardIntent;

enum class OfferState : std::uint8_t {
  unavailable,
  available,
  failed,     // the reservation; the reason says why
  showing,    // the advertisement
  verifying,  // the backend has not granted it yet
  granted
};

struct RewardView {
  OfferState state = OfferState::unavailable;
  std::string reason_code;  // why there is none, or what failed; empty: nothing
  std::string match_id;
  std::string intent_id;
  std::string support_reference;
  std::string_view message;  // untranslated; empty: none

  bool next_match_enabled() const { return state != OfferState::showing; }
  bool operator==(const RewardView&) const = default;
};

enum class AdsMode : std::uint8_t { Disabled, Test, Production };

class ZrvRewardPresenter {
 public:
  static constexpr std::string_view PLACEMENT = "results_cosmetic_v1";
  static constexpr std::string_view PENDING = "Reward pending — we'll add it when confirmed.";
  static constexpr std::int64_t MAX_CONFIG_AGE_MS = 900000;
  static constexpr std::int64_t CONSENT_MS = 30000;
  static constexpr std::int64_t DISPLAY_MS = 180000;
  static constexpr std::int64_t WINDOW_MS = 30000;

  struct Parts {
    ZrvApiClient& api;
    ZrvAds* ads;  // null where there are none
    ZrvConsentState& consent;
    ZrvPendingRewardRecovery& pending;
    const Clock& clock;
    Features features;
  };
  // All of it outlives this.
  explicit ZrvRewardPresenter(const Parts& parts);
  ~ZrvRewardPresenter();

  Signal<> changed;                                         // what the view says
  Signal<std::string_view, std::string> measurement_event;  // name, intent
  Signal<> profile_refresh_requested;
  Signal<std::string> focus_restore_requested;       // to the control of that name
  Signal<bool> interaction_lock_changed;             // an advertisement or a form lies before the game
  Signal<std::string, std::string> grant_confirmed;  // match, intent

  // For the player whose journal has just been opened.
  void configure();
  // The player has left. An advertisement that is still shown blocks the next offer until it is closed.
  void teardown();

  // --- reward_policy.cpp: whether there may be an offer, and the player's consent
  // `body` is the policy that this release ships.
  bool authorize_production(const std::string& body);
  void apply_policy(AdsMode mode, const std::optional<BackendConfig>& config, std::int64_t received_ms);
  void set_study_offer_gate(std::string_view reason);
  bool request_consent();
  bool request_privacy_options();
  // tick() does it for each result; again when the player asks for it.
  bool preload_offer();

  // --- Results. `focus_id` names the control that takes the offer.
  bool set_result(const OnlineResult& result, std::string focus_id);
  void leave_result();
  const RewardView& view() const { return view_; }

  // --- In every frame, and when the program goes to the background and comes back.
  void tick();
  void suspend();
  void resume();

  // --- reward_claim.cpp. True when the advertisement is shown. Has to run to its end.
  Task<bool> accept_offer();
  // For half a minute the backend is asked for what is still owed.
  void begin_recovery_window();
  // A second question before the first was answered is refused.
  Task<bool> poll_once();
  // The backend is being asked; nothing else can begin meanwhile.
  bool busy() const { return http_busy_; }
  // An advertisement or a form of the ad network may still lie before the game.
  bool has_unresolved_native_display() const;

 private:
  // What lies before the game, and where the player was by then.
  struct Place {
    int context = -1;
    std::string focus_id;
  };
  struct Display {
    bool unresolved = false;  // the network has not said that it is closed
    bool finished = true;     // nobody waits for it
    std::int64_t deadline_ms = 0;
    Place from;
    std::string match_id;
    std::string intent_id;
    std::set<std::string_view> told;
  };
  struct ConsentRequest {
    bool open = false;
    bool on_screen = false;
    std::int64_t deadline_ms = 0;  // 0: none
    Place from;
    bool pending() const { return open || on_screen; }
  };
  struct Polls {
    int count = 0;
    std::int64_t due_ms = 0;
  };
  struct Window {
    std::int64_t end_ms = 0;             // 0: closed
    std::map<std::string, Polls> polls;  // by intent
    std::size_t cursor = 0;
  };
  struct Offer {
    OfferState state = OfferState::unavailable;
    std::string reason;
    std::string intent_id;
    std::string support_reference;
  };
  enum class Ad : std::uint8_t { none, loading, loaded };

  std::string_view policy_reason() const;
  std::string_view offer_reason() const;
  std::string_view config_reason() const;
  bool production_stands() const;
  bool serves(std::string_view domain) const;
  void switch_ads();
  void tell_ads(bool on);
  void forget_ad();
  void open_consent();
  void close_consent();
  void take_consent(const std::string& payload);
  void take_availability(const std::string& value);
  void take_lifecycle(const std::string& value);

  RewardView make_view() const;
  void publish();
  void maintain();
  bool shows(std::string_view match_id, int context) const;
  void hold_lock(bool held);
  void restore_focus(const Place& place);
  void refresh_profile();

  bool may_show(const RewardIntent& intent, int context, int policy_version) const;
  void show_ad(const RewardIntent& intent);
  void finish_display();
  void close_display();
  void take_outcome(const std::string& value);
  void tell(std::string_view event);
  std::size_t next_due() const;
  void take_intent(const std::string& match_id, const RewardIntent& intent);
  void verify(const std::string& match_id, Offer offer);

  const Parts parts_;
  bool configured_ = false;
  bool suspended_ = false;
  int epoch_ = 0;           // of the player
  int context_ = 0;         // of the result that is shown
  int policy_version_ = 0;  // an advertisement is shown only under the policy it was asked for

  AdsMode mode_ = AdsMode::Disabled;
  std::string production_hash_;  // empty: not authorized
  std::string production_domain_;
  std::optional<BackendConfig> config_;
  std::int64_t config_ms_ = -1;
  std::string study_reason_;
  bool ads_on_ = false;
  Ad ad_ = Ad::none;
  bool ad_wanted_ = false;  // none was asked for since the last one was lost

  std::string match_id_;  // of the result that is shown; empty: none
  std::string content_hash_;
  std::string focus_id_;
  Offer offer_;
  RewardView view_;

  bool http_busy_ = false;
  bool locked_ = false;
  Display display_;
  ConsentRequest consent_;
  Window window_;
  Place held_focus_;  // until the program is back in front
  bool held_refresh_ = false;
  std::set<std::string> settled_;               // intents that this run saw granted
  std::map<std::string, std::string> granted_;  // and by match
  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
