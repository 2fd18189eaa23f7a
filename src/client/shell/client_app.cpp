#include "client/shell/client_app.h"

#include <algorithm>

#include "base/content_parts.h"
#include "base/json.h"
#include "base/log.h"
#include "client/device/platform.h"
#include "client/menu/accessibility_bridge.h"
#include "client/play/local_identity.h"
#include "client/play/practice_lesson.h"
#include "client/play/practice_match.h"
#include "client/world/menu_backdrop.h"
#include "client/world/themes.h"
#include "engine/ui/label.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

// Until there is something else to see.
void add_title(Control& panel) {
  auto& title = panel.add<Label>("Title", "ZORVANE");
  title.set_font(Font{.face = Face::display, .size = 72.0f});
  title.set_text_color(Theme::GOLD);
  title.centre_in_parent();
}

std::function<void(bool)> capture_volume_keys(ZrvPlatform* platform) {
  if (!ZrvNativeMethods::supports(platform, "set_volume_capture")) return {};
  return [platform](bool on) { platform->set_volume_capture(on); };
}

}  // namespace

ClientApp::ClientApp(Window& window, MainLoop& loop, const Resources& files, Files user_files,
                     const Features& features, ZrvPlatform* platform, ZrvAds* ads)
    : window_(window),
      loop_(loop),
      files_(files),
      user_files_(std::move(user_files)),
      platform_(platform),
      ads_(ads),
      features_(features),
      texts_(files, window.languages()),
      volume_keys_(user_files_, input_, loop, features_, capture_volume_keys(platform)),
      visual_assets_(WebApp::add_visual_assets(display_.scene(), services_, display_.renderer(),
                                               make_environment(assets_))) {
  if (window.draws()) assets_.request(ZrvMenuBackdrop::STREET);  // is read while the rest is made
  text_scale_.refresh_native_text_scale("ready");
  input_.set_enabled(false);
  add_title(frame_.panel());
  display_.draw(0.0);
  display_.present();
  input_.preferences.load_from(user_files_);
  load_presentation();
  connections_.push_back(display_.ui().noticed.connect([this](WindowNotice notice) { take_notice(notice); }));
  if (platform) volume_keys_.link(*platform);
  connections_.push_back(
      loop_.frame.connect([this](double) { volume_keys_.update_volume_capture(stage_.played()); }));
  connections_.push_back(loop_.frame.connect([this](double) { page_.publish(stage_.match() != nullptr); }));
  connections_.push_back(frame_.opened.connect([this] { ambience_.ensure_menu_backdrop(); }));
  display_.scene().add<ZrvAccessibilityBridge>(display_.ui(), frame_.panel(), platform);
  display_.follow(loop_);
}

// Browsers always start with the low tier, desktops with the medium one until the player has chosen.
void ClientApp::load_presentation() {
  const bool chosen = static_cast<bool>(presentation_.load());
  PresentationValues values = presentation_.values();
  if (features_.web) values.quality_tier = QualityTier::low;
  if (!chosen && !features_.web && !features_.mobile) values.quality_tier = QualityTier::medium;
  static_cast<void>(presentation_.apply(values));
  live_presentation_.apply(values);
}

// What is shown goes before what it shows.
ClientApp::~ClientApp() {
  stage_.leave();
  frame_.clear_ui();
  display_.tree().free_marked();
}

bool ClientApp::load() {
  content_ = std::make_unique<Content>(files_);
  if (!content_->maps.load_map(ZrvMaps::DEFAULT)) {
    log_error("the default map is missing: build the game's resources first");
    return false;
  }
  contracts_ = std::make_unique<ZrvContracts>(files_);
  own_ =
      make_possessions({.loop = loop_,
                        .contracts = *contracts_,
                        .content = *content_,
                        .files = user_files_,
                        .storage = session_storage_.get(),
                        .features = features_,
                        .open_browser = [this](const std::string& url) { return window_.open_address(url); },
                        .read_config = [this] { return WebApp::read_config(files_, features_); },
                        .usable_authority = {}});
  if (features_.web) WebApp::guard_refreshes(*own_);
  frame_.follow_player([this] { return own_->player->session_player_id(); });
  load_screens();
  performance_log_ = std::make_unique<PerformanceLog>(
      services_,
      PerformanceLog::Watched{
          .display = display_, .stage = stage_, .care = care_, .feel = local_feel_, .online = online_.get()});
  progress_trace_ =
      std::make_unique<ProgressTrace>(services_, ProgressTrace::Watched{stage_, preparation_, online_.get()});
  if (online_ && window_.draws()) online_->set_prepare([this] { return preparation_.prepare_play_view(); });
  connections_.push_back(preparation_.failed.connect([this](std::string_view code) {
    if (online_) online_->fail(code);
  }));
  return true;
}

void ClientApp::load_screens() {
  const ScreenKit kit{services_, frame_, navigator_, *own_->player};
  screens_ = std::make_unique<ClientScreens>(
      kit, ClientScreens::Parts{
               .router = input_,
               .renderer = display_.renderer(),
               .narrator = narrator_,
               .volume_keys = volume_keys_,
               .presentation = presentation_,
               .heat = platform_ ? [this] { return care_.heat.state_name(); }
                                 : std::function<std::string_view()>(),
               .add_privacy =
                   [this](Control& box) {
                     if (online_) online_->add_privacy(box);
                   },
               .own = *own_,
               .content = *content_,
               .leave_match = [this] { leave_match(); },
               .start_practice = [this](const auto& choice) { tasks_.run(prepare_practice(choice)); },
               .practice_again = [this] { tasks_.run(prepare_practice(practice_choice_)); },
               .open_browser = [this](const std::string& url) { return window_.open_address(url); },
               .in_match = [this] { return stage_.match() != nullptr; },
               .doing = [this] { return doing(); },
               .mode = [this] { return mode_played(); }});
  if (features_.web) return;  // one practises there
  online_ = make_online_part(
      services_, OnlinePart::Parts{.contracts = *contracts_,
                                   .content = *content_,
                                   .frame = frame_,
                                   .navigator = navigator_,
                                   .own = *own_,
                                   .router = input_,
                                   .feel = local_feel_,
                                   .stage = stage_,
                                   .activity = screens_->care().activity,
                                   .safety = screens_->care().safety,
                                   .show_match = [this](auto match) { show_match(std::move(match), false); },
                                   .preparing = [this] { return preparation_.waits(); },
                                   .ads = ads_});
}

void ClientApp::open_first_screen() {
  screens_->open_first();
  if (!window_.draws()) return;
  visual_assets_.read_ahead();  // while the player reads the menu
  tasks_.run(read_content());
}

// What the next screens and matches ask for, one thing a frame: it would keep a browser waiting.
Task<> ClientApp::read_content() {
  for (const std::string& map : content_->maps.ids()) {
    co_await loop_.next_frame();
    content_->maps.load_map(map);
  }
  while (arrived(std::string(MATCH_PART)) < 1.0) co_await loop_.next_frame();
  for (const HeroEntry& hero : content_->heroes.entries()) {
    co_await loop_.next_frame();
    content_->heroes.available(hero.id);
  }
}

// --- A match on the screen

void ClientApp::leave_match() {
  preparation_.cancel();
  if (online_) online_->leave();
  stage_.leave();
}

Task<> ClientApp::prepare_practice(PracticeChoice choice) {
  const ZrvMapData* map = content_->maps.load_map(choice.map);
  Task<bool> preparing = map ? preparation_.prepare_play_view(map->scene_path, map->place_name)
                             : preparation_.prepare_play_view();
  const bool ready = co_await std::move(preparing);
  if (!ready) co_return;
  co_await loop_.end_of_frame();  // what it adds does its first step in the next one
  start_practice(choice);
}

PracticeMatch* ClientApp::practice() {
  return dynamic_cast<PracticeMatch*>(stage_.match());
}

void ClientApp::start_practice(const PracticeChoice& choice) {
  practice_choice_ = choice;
  auto match = std::make_unique<PracticeMatch>(*content_, choice, local_feel_,
                                               first_bot_.value_or(PracticeMatch::any_bot()));
  PracticeMatch& practice = *match;
  practice.world.bots.set_difficulty(ZrvCoverRun::saved_difficulty(user_files_));
  apply_local_identity(practice.world, *practice.world.get_actor(practice.fighter()->actor_id), user_files_,
                       own_->player->profile, own_->wardrobe.cosmetics_view());
  ZrvMatchHud& hud = show_match(std::move(match), true);
  hud.hear(hud.practice_skip_requested, [this] { practice_flow_.skip(); });
  hud.hear(practice.world.finished, [this](const MatchResult&) { end_practice(); });
  stage_.view().add<PracticeLesson>(practice_flow_, practice, input_, hud);
}

ZrvMatchHud& ClientApp::show_match(std::unique_ptr<PlayedMatch> match, bool practice) {
  const std::int64_t began_us = services_.clock.us();
  screens_->care().safety_panel.close_panel();  // there is no pointer to answer it with
  ambience_.free_menu_backdrop();
  ZrvMatchHud& hud = stage_.show(std::move(match), practice);
  visual_assets_.trace_stage(practice ? "practice_view_ready" : "online_view_ready", began_us,
                             Json::object());
  hud.hear(hud.menu_requested, [this] { open_match_menu(); });
  return hud;
}

void ClientApp::end_practice() {
  Timer& end = stage_.last_look();
  end.hear(end.timeout, [this] {
    const PlayedMatch& over = *stage_.match();
    stage_.leave();  // it stays whole until the end of the frame
    screens_->open_practice_results(over.match(), over.fighter());
    page_.publish_result(over.match().result->winner);
  });
}

void ClientApp::go_back() {
  if (!stage_.match())
    navigator_.open("home");
  else if (!stage_.end_last_look())
    open_match_menu();
}

void ClientApp::open_match_menu() {
  if (!stage_.match() || match_menu_) return;
  PracticeMatch* own = practice();
  const bool superadmin = own && own_->player->profile && own_->player->profile->superadmin;
  match_menu_ = frame_.panel().add<MatchMenu>(
      services_, MatchMenu::Parts{.frame = frame_,
                                  .navigator = navigator_,
                                  .router = input_,
                                  .presentation = presentation_,
                                  .played = *stage_.match(),
                                  .cover_run = stage_.seat().cover_run(),
                                  .resume = [this] { close_match_menu(); },
                                  .lesson = practice_flow_,
                                  .practice = own ? &own->world : nullptr,
                                  .safety = screens_->care().safety,
                                  .feedback = screens_->care().feedback,
                                  .arsenal = superadmin ? &arsenal_open_ : nullptr});
  stage_.interrupt();
}

void ClientApp::close_match_menu() {
  match_menu_->free_later();
  match_menu_ = {};
  stage_.interrupt(stage_.match()->match().phase == Phase::finishing);
}

// The device is too hot to go on.
void ClientApp::shut_down() {
  navigator_.open("home");
  tasks_.run(close_game());
}

Task<> ClientApp::close_game() {
  co_await screens_->care().say_goodbye();
  if (online_) co_await online_->say_farewell();
  loop_.stop();
}

// What others may know.
std::string ClientApp::doing() {
  if (stage_.match()) return practice() ? "practice" : "match";
  const std::string_view screen = online_ ? online_->screen() : "";
  return screen == "Queue" || screen == "Connecting" ? "queue" : "menu";
}

std::string ClientApp::mode_played() {
  if (stage_.match()) return std::string(text(stage_.match()->match().mode));
  return online_ ? std::string(online_->mode()) : "";
}

void ClientApp::take_notice(WindowNotice notice) {
  switch (notice) {
    case WindowNotice::quit:
      loop_.stop();
      break;
    case WindowNotice::focus_lost:
    case WindowNotice::paused:
      if (notice == WindowNotice::paused) stage_.await_player();
      if (notice == WindowNotice::paused && online_) online_->suspend();
      if (notice == WindowNotice::paused && screens_) screens_->care().safety_panel.close_panel();
      input_.set_focus(false);
      stage_.follow_attention();
      break;
    case WindowNotice::focus_gained:
    case WindowNotice::resumed:
      text_scale_.refresh_native_text_scale("resume");
      input_.set_focus(true);
      if (notice == WindowNotice::resumed && online_) online_->resume();
      if (screens_) screens_->care().come_back();
      stage_.follow_attention();
      break;
    case WindowNotice::pads_changed:
      if (!std::ranges::count(window_.input().pads(), input_.controlling_device())) input_.device_removed();
      break;
    case WindowNotice::back:
      routing_.menu_back();
      break;
    default:
      break;
  }
}

}  // namespace zrv
