#include "client/shell/client_app.h"

#include <algorithm>

#include "base/log.h"
#include "client/device/platform.h"
#include "client/menu/accessibility_bridge.h"
#include "client/play/practice_lesson.h"
#include "client/screens/leave_review.h"
#include "engine/scene/timer.h"
#include "engine/ui/label.h"

namespace zrv {
namespace {

constexpr double SEEN_SECONDS = 0.05;
constexpr double LAST_LOOK_SECONDS = 4.0;  // at a match that is over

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
                     const Features& features, ZrvPlatform* platform)
    : window_(window),
      loop_(loop),
      files_(files),
      user_files_(std::move(user_files)),
      platform_(platform),
      features_(features),
      texts_(files, window.languages()),
      input_(
          window.input(), [&window] { return window.pointer_captured(); }, features_.mobile),
      volume_keys_(user_files_, input_, loop, features_, capture_volume_keys(platform)) {
  text_scale_.refresh_native_text_scale("ready");
  input_.set_enabled(false);
  add_title(frame_.panel());
  display_.draw(0.0);
  display_.present();
  input_.preferences.load_from(user_files_);
  load_presentation();
  connections_.push_back(display_.ui().noticed.connect([this](WindowNotice notice) { take_notice(notice); }));
  if (platform)
    connections_.push_back(platform->volume_key.connect([this](const std::string& key, bool pressed) {
      if (const auto which = from_text<VolumeKey>(key)) volume_keys_.on_volume_key(*which, pressed);
    }));
  connections_.push_back(loop_.frame.connect(
      [this](double) { volume_keys_.update_volume_capture(stage_.match() && input_.enabled()); }));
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
  screens_ = std::make_unique<ClientScreens>(
      services_,
      ClientScreens::Parts{.frame = frame_,
                           .navigator = navigator_,
                           .router = input_,
                           .files = user_files_,
                           .narrator = narrator_,
                           .volume_keys = volume_keys_,
                           .presentation = presentation_,
                           .heat = platform_ ? [this] { return care_.heat.state_name(); }
                                             : std::function<std::string_view()>(),
                           .maps = content_->maps,
                           .leave_match = [this] { leave_match(); },
                           .start_practice = [this](const auto& choice) { prepare_practice(choice); }});
  online_ = std::make_unique<OnlineGame>(services_, OnlineGame::Parts{.loop = loop_,
                                                                      .content = *content_,
                                                                      .files = user_files_,
                                                                      .frame = frame_,
                                                                      .navigator = navigator_,
                                                                      .router = input_,
                                                                      .feel = local_feel_,
                                                                      .stage = stage_,
                                                                      .show_match = [this](auto match) {
                                                                        show_match(std::move(match), false);
                                                                      }});
  return true;
}

void ClientApp::open_first_screen() {
  screens_->open_first();
}

// --- A match on the screen

void ClientApp::leave_match() {
  online_->play.close_online();
  stage_.leave();
}

// Loading a street takes a moment, so the player first sees that it is on its way.
void ClientApp::prepare_practice(const PracticeChoice& choice) {
  const ZrvMapData* map = content_->maps.load_map(choice.map);
  Box& box = frame_.shell("PREPARING " + (map ? map->place_name : std::string("THE STREETS")));
  auto& seen = box.add<Timer>("Seen", SEEN_SECONDS);
  seen.hear(seen.timeout, [this, choice] { start_practice(choice); });
}

void ClientApp::start_practice(const PracticeChoice& choice) {
  auto match = std::make_unique<PracticeMatch>(*content_, choice, local_feel_);
  PracticeMatch& practice = *match;
  practice.world.bots.set_difficulty(ZrvCoverRun::saved_difficulty(user_files_));
  ZrvMatchHud& hud = show_match(std::move(match), true);
  hud.hear(hud.practice_skip_requested, [this] { practice_flow_.skip(); });
  hud.hear(practice.world.finished, [this](const MatchResult&) { end_practice(); });
  stage_.view().add<PracticeLesson>(practice_flow_, practice, input_, hud);
}

ZrvMatchHud& ClientApp::show_match(std::unique_ptr<PlayedMatch> match, bool practice) {
  ambience_.free_menu_backdrop();
  ZrvMatchHud& hud = stage_.show(std::move(match), practice);
  hud.hear(hud.menu_requested, [this] { open_match_menu(); });
  return hud;
}

void ClientApp::end_practice() {
  stage_.interrupt();
  auto& end = stage_.view().add<Timer>("LastLook", LAST_LOOK_SECONDS);
  end.hear(end.timeout, [this] { navigator_.open("home"); });
}

void ClientApp::open_match_menu() {
  if (!stage_.match() || match_menu_) return;
  match_menu_ = add_leave_review(
      services_, frame_, [this] { close_match_menu(); }, [this] { navigator_.open("home"); });
  stage_.interrupt();
}

void ClientApp::close_match_menu() {
  match_menu_->free_later();
  match_menu_ = {};
  stage_.interrupt(stage_.match()->match().phase == Phase::finishing);
}

// The device is too hot to go on.
void ClientApp::shut_down() {
  leave_match();
  loop_.stop();
}

void ClientApp::take_notice(WindowNotice notice) {
  switch (notice) {
    case WindowNotice::quit:
      loop_.stop();
      break;
    case WindowNotice::focus_lost:
    case WindowNotice::paused:
      if (notice == WindowNotice::paused && online_) online_->play.suspend();
      input_.set_focus(false);
      stage_.follow_attention();
      break;
    case WindowNotice::focus_gained:
    case WindowNotice::resumed:
      text_scale_.refresh_native_text_scale("resume");
      input_.set_focus(true);
      if (notice == WindowNotice::resumed && online_) online_->play.resume();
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
