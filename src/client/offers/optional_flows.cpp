/*
 * Runs rewards, sharing and the study gate for one signed-in player on one backend, named by
 * scope_. configure() opens that scope: it tears down the old one, loads the journal of pending
 * rewards and then sets the advertisement mode. Signals of the parts are passed on from here, and
 * their locks are joined into one. tick() closes everything as soon as the player or the backend
 * is another, and the next configure() opens the new scope.
 */
#include "client/offers/optional_flows.h"

#include "base/log.h"
#include "base/main_loop.h"
#include "base/random.h"
#include "client/offers/release_ads_policy.h"
#include "client/player/player.h"
#include "net/api_client.h"
#include "net/client_config.h"

namespace zrv {

// rewards_ gets references to consent_ and pending_, and sharing_ one to renderer_, so these have
// to stay declared before them.
ZrvOptionalFlows::ZrvOptionalFlows(const Services& services, const Parts& parts)
    : services_(services),
      parts_(parts),
      renderer_(services.loop, services.fonts, services.texts),
      rewards_({.api = parts.player.api,
                .ads = parts.ads,
                .consent = consent_,
                .pending = pending_,
                .clock = services.clock,
                .features = services.features}),
      sharing_(services.loop, services.platform, renderer_),
      study_(parts.player, services.clock, parts.measurement_choice) {
  const auto keep = [this](Connection connection) { connections_.push_back(std::move(connection)); };
  keep(study_.changed.connect([this] { rewards_.set_study_offer_gate(study_.reason()); }));
  keep(sharing_.chooser_presented.connect([this] {
    // Taken out at once, so one share is reported once. An invitation leaves it empty and reports
    // nothing.
    const std::string match = std::exchange(shared_match_, "");
    if (!match.empty() && scope_ == current_scope()) result_chooser_presented.emit(match);
  }));
  keep(rewards_.changed.connect([this] { changed.emit(); }));
  keep(rewards_.measurement_event.connect(
      [this](std::string_view name, const std::string& intent) { ad_event.emit(name, intent); }));
  keep(sharing_.changed.connect([this] { changed.emit(); }));
  keep(rewards_.profile_refresh_requested.connect([this] { tasks_.run(parts_.player.refresh_profile()); }));
  const auto restore_focus = [this](const std::string& control) { focus_restore_requested.emit(control); };
  keep(rewards_.focus_restore_requested.connect(restore_focus));
  keep(sharing_.focus_restore_requested.connect(restore_focus));
  keep(rewards_.interaction_lock_changed.connect([this](bool locks) {
    // Kept because locked() joins it with the share lock: when one of them ends, the other may
    // still hold.
    reward_locked_ = locks;
    interaction_lock_changed.emit(locked());
  }));
  keep(sharing_.interaction_lock_changed.connect([this](bool) { interaction_lock_changed.emit(locked()); }));
}

// --- Whose they are

std::string ZrvOptionalFlows::current_scope() const {
  const std::string id = parts_.player.session_player_id();
  // An id that is no UUID counts as nobody, and configure() then returns false.
  return is_uuid(id) ? parts_.player.api.base_url() + ":" + id : "";
}

// A damaged journal must not cost the player what comes after it.
Result<> ZrvOptionalFlows::open_journal(const std::string& scope) {
  // Makes a new object each time, because configure() of the journal takes ownership of the one it
  // gets.
  const auto file = [&] { return std::make_unique<RewardJournalFile>(services_.user_files, scope); };
  const Result<> opened = pending_.configure(scope, file());
  // When reading failed the contents are unknown and may be whole, so the file stays. Only one
  // that was read and found bad is moved away, after which an empty journal is opened.
  if (opened || opened.code() == "read_failed") return opened;
  log_error("Pending rewards can't be read: " + std::string(opened.code()));
  return file()->set_aside() ? pending_.configure(scope, file()) : opened;
}

bool ZrvOptionalFlows::open(const std::string& scope) {
  teardown();
  if (!open_journal(scope)) return false;
  static_cast<void>(pending_.prune(static_cast<std::int64_t>(services_.clock.unix_seconds())));
  // Set only once the journal is open. After a failure it stays empty, so the next configure()
  // tries again.
  scope_ = scope;
  rewards_.configure();
  // A debug build never gets production advertisements, whatever the bundled policy says.
  production_ = !services_.features.debug &&
                rewards_.authorize_production(ZrvReleaseAdsPolicy::bundled(services_.files));
  rewards_.begin_recovery_window();
  return true;
}

bool ZrvOptionalFlows::configure(const ClientConfig& settings) {
  const std::string scope = current_scope();
  // An open scope isn't opened again, which would tear down the result that is shown.
  if (scope.empty() || (scope != scope_ && !open(scope))) return false;
  const bool tests = services_.features.debug && settings.test_only && settings.test_ads_eligible_audience;
  apply_policy(production_ ? AdsMode::Production : tests ? AdsMode::Test : AdsMode::Disabled);
  study_.set_active(tests);
  // Remembered only when the request was taken up. Otherwise the next configure() asks again.
  if (ads_enabled() && !consent_requested_) consent_requested_ = rewards_.request_consent();
  return true;
}

void ZrvOptionalFlows::apply_policy(AdsMode mode) {
  const Player& player = parts_.player;
  // The time is compared too: an equal configuration that was received later still has to be
  // passed on, as its age counts anew.
  if (mode == mode_ && config_ms_ == player.config_received_ms && config_ == player.active_config) return;
  mode_ = mode;
  config_ = player.active_config;
  config_ms_ = player.config_received_ms;
  rewards_.apply_policy(mode, config_, config_ms_);
}

void ZrvOptionalFlows::teardown() {
  scope_.clear();
  result_key_.clear();
  shared_match_.clear();
  study_.reset();
  rewards_.teardown();
  sharing_.leave_context();
  consent_.reset();
  pending_.close();
  production_ = consent_requested_ = false;
  mode_ = AdsMode::Disabled;
  config_ms_ = -1;
  config_.reset();
}

// --- Results

bool ZrvOptionalFlows::show_result(const OnlineResult& result) {
  if (scope_.empty()) return false;
  const std::string key = result.match_id + ":" + result.result_hash;
  // The hash is part of the key, so the same match with a different result is shown anew.
  if (key == result_key_) return true;
  study_.set_result(result.match_id);
  // The gate has to fit the new match before the presenter gets the result.
  rewards_.set_study_offer_gate(study_.reason());
  if (!rewards_.set_result(result, REWARD_CONTROL)) {
    study_.reset();
    return false;
  }
  result_key_ = key;
  return true;
}

void ZrvOptionalFlows::leave_result(bool preserve_invite_context) {
  // Called on every change of online play outside the results, so it acts only when a result was
  // shown.
  if (!result_key_.empty()) {
    result_key_.clear();
    study_.reset();
    rewards_.leave_result();
  }
  if (preserve_invite_context) return;
  shared_match_.clear();
  sharing_.leave_context();
}

void ZrvOptionalFlows::retry_offer() {
  // While the study gate gives a reason it is what holds the offer back, so the retry goes there.
  if (study_.active() && !study_.reason().empty())
    study_.retry();
  else
    rewards_.preload_offer();
}

Task<bool> ZrvOptionalFlows::accept_offer() {
  // A question for older rewards must not cost the player his press.
  while (rewards_.busy()) co_await services_.loop.next_frame();
  // Asked after the wait, since a share may have begun in the meantime.
  if (sharing_blocks()) co_return false;
  // A full journal would refuse a new match with "capacity_full". A match that is already in it
  // needs no room.
  if (!pending_.for_match(rewards_.view().match_id)) static_cast<void>(pending_.make_room());
  Task<bool> accepting = rewards_.accept_offer();
  co_return co_await std::move(accepting);
}

// --- Sharing

// Something of the system is, or soon will be, before the game.
bool ZrvOptionalFlows::sharing_blocks() const {
  return sharing_.state() == ShareState::preparing || sharing_.lock_held() || sharing_.unresolved_native();
}

bool ZrvOptionalFlows::may_share() const {
  return !sharing_blocks() && !rewards_.has_unresolved_native_display() &&
         rewards_.view().reason_code != "reserving";
}

ShareResponse ZrvOptionalFlows::tell(ShareResponse response) {
  // Refusals made before the sharing starts don't pass through here, so they leave the last status
  // as it was.
  last_share_status_ = response.status;
  changed.emit();
  return response;
}

// Result and room code are taken by value, because the coroutine uses them after the caller may
// have gone on.
Task<ShareResponse> ZrvOptionalFlows::share_result(OnlineResult result, std::string room_code) {
  const auto refuse = [](std::string_view why) { return ShareResponse{ShareStatus::failed, why}; };
  if (result.match.reason == EndReason::cancelled) co_return refuse("cancelled_match");
  if (sharing_.lock_held() || rewards_.has_unresolved_native_display() ||
      rewards_.view().reason_code == "reserving")
    co_return refuse("busy");
  if (scope_.empty()) co_return refuse("identity_unavailable");
  const auto card = ZrvConfirmedResultProjection::project(result, parts_.player.session_player_id());
  if (!card) co_return refuse(card.code());
  // Set before the share begins, as the chooser can open while this still waits and its handler
  // needs the match.
  shared_match_ = result.match_id;
  Task<ShareResponse> sharing = sharing_.begin_share(*card, std::move(room_code), SHARE_CONTROL);
  const ShareResponse response = co_await std::move(sharing);
  if (!response.ok()) shared_match_.clear();
  co_return tell(response);
}

ShareResponse ZrvOptionalFlows::share_invite(std::string_view join_code) {
  if (sharing_.lock_held() || rewards_.has_unresolved_native_display() ||
      rewards_.view().reason_code == "reserving")
    return {ShareStatus::failed, "busy"};
  if (scope_.empty()) return {ShareStatus::failed, "room_unavailable"};
  return tell(sharing_.begin_invite(join_code, INVITE_CONTROL));
}

bool ZrvOptionalFlows::privacy_options() {
  return !sharing_blocks() && rewards_.request_privacy_options();
}

// --- Time

void ZrvOptionalFlows::tick() {
  // Runs without a player too, so that a share already begun can come to its end after he has
  // signed out.
  sharing_.advance();
  if (scope_.empty()) return;
  // The journal, the consent and the result belong to the former player, so nothing more is ticked
  // for him.
  if (scope_ != current_scope()) return teardown();
  study_.tick();
  rewards_.tick();
}

void ZrvOptionalFlows::suspend() {
  study_.set_suspended(true);
  rewards_.suspend();
}

void ZrvOptionalFlows::resume() {
  study_.set_suspended(false);
  rewards_.resume();
}

}  // namespace zrv
