#include "client/shell/online_game.h"

#include "client/assist/cover_run.h"
#include "client/input/input_router.h"
#include "client/link/live_figures.h"
#include "client/offers/debug_phone.h"
#include "client/offers/interaction_shield.h"
#include "client/offers/privacy_settings.h"
#include "client/shell/match_stage.h"
#include "client/support/safety_actions.h"
#include "net/tls_context.h"

namespace zrv {

namespace {

constexpr int BEFORE_ALL_SCREENS = 70;

Services with_platform(Services services, ZrvPlatform* platform) {
  services.platform = platform;
  return services;
}

}  // namespace

std::unique_ptr<Possessions> make_possessions(PlayerServices services) {
  services.usable_authority = usable_authority;
  return std::make_unique<Online>(services);
}

std::unique_ptr<OnlinePart> make_online_part(const Services& services, const OnlinePart::Parts& parts) {
  return std::make_unique<OnlineGame>(services, parts);
}

OnlineGame::OnlineGame(const Services& services, const Parts& parts)
    : services_(services),
      parts_(parts),
      flow_(static_cast<Online&>(parts.own).flow),
      play_({services.loop, parts.contracts, parts.content, services.features, &services.profile}, flow_),
      config_(load_client_config(services.files, services.features)),
      phone_(services.features.debug && config_.test_only
                 ? std::make_unique<DebugPhone>(services.loop, services.user_files, config_)
                 : nullptr),
      offers_(with_platform(services, phone_ ? &phone_->platform : services.platform),
              {.player = flow_,
               .contracts = parts.contracts,
               .ads = phone_ ? &phone_->ads : parts.ads,
               .settings = config_}),
      screens_({services, parts.frame, parts.navigator, flow_},
               {play_, parts.router, parts.content.maps, parts.activity, parts.safety, offers_}) {
  UiRoot& ui = *parts.frame.panel().ui();
  ui.add_layer("Interaction", BEFORE_ALL_SCREENS).add<InteractionShield>(offers_.flows);
  if (phone_) phone_->show_on(ui, services);
  const auto add = [&](const char* name, void (OnlineScreens::*open)()) {
    parts.navigator.set(name, [this, open] {
      flow_.bot_difficulty = ZrvCoverRun::saved_difficulty(services_.user_files);
      (screens_.*open)();
    });
  };
  add("online", &OnlineScreens::open);
  add("friends", &OnlineScreens::open_friends);
  add("locker", &OnlineScreens::open_locker);
  connections_.push_back(flow_.changed.connect([this] {
    follow_offers();
    tasks_.run(draw());
  }));
  connections_.push_back(play_.entered.connect([this] { tasks_.run(show_match()); }));
  connections_.push_back(play_.finished.connect([this] { take_last_look(); }));
  connections_.push_back(play_.stopped.connect([this] {
    if (parts_.stage.match()) screens_.remember(parts_.stage.match()->match());
    if (!last_look_) parts_.stage.leave();
  }));
}

OnlineGame::~OnlineGame() = default;

void OnlineGame::fail(std::string_view code) {
  if (play_.open()) flow_.begin_recovery(std::string(code));
}

std::string_view OnlineGame::mode() const {
  const bool searches = flow_.screen == OnlineScreen::Queue || flow_.screen == OnlineScreen::Connecting;
  if (!play_.open() || !searches) return "";
  return text(flow_.allocation ? flow_.allocation->mode : flow_.queue_mode);
}

void OnlineGame::leave() {
  play_.close_online();
  follow_offers();
}

void OnlineGame::suspend() {
  offers_.suspend();
  play_.suspend();
}

void OnlineGame::resume() {
  offers_.resume();
  play_.resume();
}

void OnlineGame::follow_offers() {
  const bool results = play_.open() && flow_.screen == OnlineScreen::Results && flow_.result;
  const bool pad = parts_.router.active_input() == ActiveInput::gamepad;
  offers_.follow({.result = results ? &*flow_.result : nullptr,
                  .room = flow_.screen == OnlineScreen::Room,
                  .input_type = pad ? "Gamepad" : "Touch"});
}

void OnlineGame::add_privacy(Control& box) {
  add_privacy_settings(box, services_, parts_.frame, offers_);
}

Task<> OnlineGame::say_farewell() {
  constexpr std::int64_t MOMENT_MS = 1500;
  const std::int64_t end = services_.clock.ms() + MOMENT_MS;
  tasks_.run(offers_.measurement.flush());
  while (offers_.measurement.busy() && services_.clock.ms() < end) co_await services_.loop.next_frame();
}

Json OnlineGame::progress() const {
  Json record = connection_progress(play_.client, services_.clock.ms());
  record["screen"] = screen();
  record["reason"] = flow_.recovery_reason;
  return record;
}

Json OnlineGame::figures() const {
  const auto* live = dynamic_cast<const LiveMatch*>(parts_.stage.match());
  return live ? live_figures(*live, play_.client, services_.clock.ms()) : Json::object();
}

// Whatever shows a match looks at its map, mode and id once: they have to be there by then.
Task<> OnlineGame::show_match() {
  const auto& profile = flow_.profile;
  auto match = std::make_unique<LiveMatch>(play_.client, services_.clock, parts_.content, &parts_.feel,
                                           profile ? profile->loadout : GameLoadout());
  while (!match->fighter()) {
    co_await services_.loop.next_frame();
    if (!play_.playing()) co_return;
    match->take_news();
  }
  parts_.show_match(std::move(match));
}

// The server checks the result meanwhile.
void OnlineGame::take_last_look() {
  if (!parts_.stage.match()) return;  // it was over when he came
  parts_.stage.match()->take_news();  // the last point among them
  // He may report somebody for two minutes from now on.
  parts_.safety.capture_safety_roster(parts_.stage.match()->match(), parts_.stage.match()->fighter());
  last_look_ = parts_.stage.last_look();
  last_look_->hear(last_look_->timeout, [this] {
    parts_.stage.leave();
    tasks_.run(draw());
  });
}

Task<> OnlineGame::draw() {
  co_await services_.loop.end_of_frame();
  if (!parts_.stage.match() && !parts_.preparing()) screens_.render_online();
}

}  // namespace zrv
