/*
 * Joins measurement, optional flows and interstitials to the player's state. follow() passes each
 * change of online play on to them, and the frame signal drives their ticks. What the flows report
 * comes back through signals and is queued as measurement events. The player's choice to be
 * measured is loaded per backend and account, and dispatch_allowed() is the check that the flows
 * and the API client both call back for.
 */
#include "client/offers/offers.h"

#include "base/main_loop.h"
#include "client/player/calls.h"
#include "client/player/player.h"
#include "net/api_client.h"
#include "net/session_store.h"
#include "sim/wire/contracts.h"

namespace zrv {
namespace {

constexpr std::int64_t OLD_CONFIG_MS = 600000;  // it counts as stale after five more minutes

}  // namespace

// parts_ is initialised after flows, so the callbacks that read it must not run before
// construction is over.
Offers::Offers(const Services& services, const Parts& parts)
    : measurement(parts.player.api, parts.contracts, services.clock),
      flows(services,
            {.player = parts.player,
             .ads = parts.ads,
             .measurement_choice = [this] { return dispatch_allowed(parts_.player.session_player_id()); }}),
      interstitials(services.user_files, services.clock, parts.ads,
                    [this] { return flows.ads_enabled() && flows.consent().can_request_ads; }),
      services_(services),
      parts_(parts) {
  connections_.push_back(services.loop.frame.connect([this](double) {
    measurement.tick();
    flows.tick();
  }));
  connections_.push_back(flows.result_chooser_presented.connect([this](const std::string& match) {
    measurement.enqueue("result_shared", {{"match_id", match}}, match);
  }));
  // The intent is the reference, so each kind of event is queued once per intent.
  connections_.push_back(flows.ad_event.connect([this](std::string_view name, const std::string& intent) {
    const Json told{{"placement", ZrvRewardPresenter::PLACEMENT}, {"intent_id", intent}};
    measurement.enqueue(name, told, intent);
  }));
  parts.player.api.optional_measurement_permission = [this](const std::string& id) {
    return dispatch_allowed(id);
  };
}

Offers::~Offers() {
  // The callback holds this object, and the API client outlives it.
  parts_.player.api.optional_measurement_permission = {};
}

// Another player has not agreed yet, so his own choice comes before anything is told of him.
void Offers::follow(const Place& place) {
  const Player& player = parts_.player;
  // The order matters: attach() withdraws the consent when the player changes, sync_choice() then
  // loads his own, and only after that can the policy and the events below apply to him.
  measurement.attach(player.session_player_id());
  sync_choice();
  measurement.apply_policy(player.active_config, player.config_received_ms);
  flows.configure(parts_.settings);
  // In a room the invitation is kept. Anywhere else leaving the result ends the sharing as well.
  if (!place.result || place.result->state != ResultState::confirmed) return flows.leave_result(place.room);
  if (services_.clock.ms() - player.config_received_ms > OLD_CONFIG_MS) tasks_.run(renew_config());
  measurement.record_match(*place.result, place.input_type);
  if (place.result->match.reason != EndReason::cancelled)
    interstitials.match_finished(place.result->match_id);
  if (!services_.features.brox_demo) flows.show_result(*place.result);
}

// Reads the backend's configuration anew: advertisements and measurement end with an old one. A failure is
// told nobody.
Task<> Offers::renew_config() {
  // follow() may come again while the question is under way, and one is enough.
  if (renewing_) co_return;
  renewing_ = true;
  Player& player = parts_.player;
  const int generation = player.generation();
  ApiRequest question = make_request(calls::config, Json::object(), std::to_string(ZrvContracts::PROTOCOL));
  const ApiResponse answer = co_await player.api.send_request(std::move(question));
  renewing_ = false;
  // After a change of generation the answer belongs to an earlier state of the player and is
  // dropped.
  if (!answer.ok || generation != player.generation()) co_return;
  player.active_config = read_config(answer.body);
  player.config_received_ms = services_.clock.ms();
  player.changed.emit();
}

void Offers::leave_results() {
  flows.leave_result();
  interstitials.between_matches(false);
}

void Offers::suspend() {
  measurement.suspended = true;
  flows.suspend();
}

void Offers::resume() {
  measurement.suspended = false;
  flows.resume();
}

// --- Whether the player agrees to be measured

bool Offers::dispatch_allowed(std::string_view player_id) const {
  return !services_.features.web && !measurement.suspended && measurement.opted_in() &&
         measurement.scope() == player_id && parts_.player.session_player_id() == player_id;
}

void Offers::sync_choice() {
  const std::string& address = parts_.player.api.base_url();
  const std::string scope = address + ":" + parts_.player.session_player_id();
  // Loading only for a new scope keeps an "off" that couldn't be stored: reading again would bring
  // back the stored "on".
  if (scope == choice_scope_) return;
  choice_scope_ = scope;
  off_unsaved_ = false;
  measurement.set_opt_in(parts_.player.session_store.load_measurement_choice(address));
}

bool Offers::can_choose() const {
  return parts_.player.session && parts_.player.session_store.available();
}

bool Offers::choose_measurement(bool on) {
  // "Off" takes effect before it is stored and "on" only afterwards, so a failed write never
  // leaves measurement running against the player's wish.
  if (!on) {
    measurement.set_opt_in(false);
    off_unsaved_ = true;
  }
  if (!parts_.player.session_store.save_measurement_choice(parts_.player.api.base_url(), on)) return false;
  off_unsaved_ = false;
  measurement.set_opt_in(on);
  return true;
}

}  // namespace zrv
