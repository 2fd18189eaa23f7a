#include "client/shell/client_app.h"

#include <algorithm>

#include "base/log.h"
#include "client/device/platform.h"
#include "client/hud/crosshair.h"
#include "client/input/touch_pad.h"
#include "engine/ui/label.h"

namespace zrv {
namespace {

constexpr Color GOLD = Color::hex(0xffc845);

void add_title(UiRoot& ui) {
  auto& title = ui.add<Label>("Title", "ZORVANE");
  title.set_font(Font{.face = Face::display, .size = 72.0f});
  title.set_text_color(GOLD);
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
  add_title(display_.ui());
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
      [this](double) { volume_keys_.update_volume_capture(practice_ && input_.enabled()); }));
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

// The match goes before what it was made of.
ClientApp::~ClientApp() {
  clear_world();
  display_.tree().free_marked();
}

bool ClientApp::load() {
  content_ = std::make_unique<Content>(files_);
  if (content_->maps.load_map(ZrvMaps::DEFAULT)) return true;
  log_error("the default map is missing: build the game's resources first");
  return false;
}

void ClientApp::clear_world() {
  if (seat_) seat_->free_later();
  if (view_) view_->free_later();
}

void ClientApp::start_practice(const PracticeChoice& choice) {
  clear_world();
  display_.tree().free_marked();
  display_.ui().free_children();
  practice_ = std::make_unique<PracticeMatch>(*content_, choice, local_feel_);
  view_ = display_.scene().add<MatchView>(practice_->world, practice_->whereabouts(), assets_);
  live_presentation_.show_world(*view_);
  seat_ = display_.scene().add<PlayerSeat>(services_, PlayerSeat::Player{loop_, window_, input_, local_feel_},
                                           *practice_, *view_);
  display_.ui().add<ZrvCrosshair>();
  if (features_.mobile || (features_.web && window_.touchscreen())) add_touch_pad();
}

// The left half of the screen.
void ClientApp::add_touch_pad() {
  auto& pad = display_.ui().add<ZrvTouchPad>();
  const auto place = [this, &pad] {
    const Rect safe = display_.ui().safe_area();
    pad.set_rect({safe.at, {safe.size.x * 0.5f, safe.size.y}});
  };
  pad.hear(display_.ui().resized, place);
  place();
  pad.hear(pad.axis_changed, [this](const Vec2f& axis) { input_.set_touch_move(axis); });
}

void ClientApp::take_notice(WindowNotice notice) {
  switch (notice) {
    case WindowNotice::quit:
      loop_.stop();
      break;
    case WindowNotice::focus_lost:
    case WindowNotice::paused:
      input_.set_focus(false);
      if (seat_) seat_->set_enabled(false);
      break;
    case WindowNotice::focus_gained:
    case WindowNotice::resumed:
      text_scale_.refresh_native_text_scale("resume");
      input_.set_focus(true);
      if (seat_) seat_->set_enabled(true);
      break;
    case WindowNotice::pads_changed:
      if (!std::ranges::count(window_.input().pads(), input_.controlling_device())) input_.device_removed();
      break;
    default:
      break;
  }
}

}  // namespace zrv
