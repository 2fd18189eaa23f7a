#include "client/shell/heat_overlay.h"

#include <algorithm>

#include "client/menu/upkeep.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/pictures.h"

namespace zrv {
namespace {

constexpr Color WARNING = Color::hex(0xb3261e);
constexpr Color CARD = Color::hex(0x14171c);
constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.75f};
constexpr float EDGE = 32.0f;  // both sides of the screen together

StyleBox thermal_panel_style(const Color& color) {
  return {.fill = color, .radius = 14.0f, .margin = Vec2f(18.0f)};
}

}  // namespace

HeatOverlay::HeatOverlay(const Services& services, ZrvThermalGuard& guard)
    : Control("ThermalOverlay"), services_(services), guard_(guard) {
  filter = Filter::ignore;
  hear(guard.state_changed, [this](int level) { show_thermal_banner(level >= ZrvThermalGuard::HOT); });
  hear(guard.shutdown_started, [this](int) { show_thermal_countdown(); });
}

void HeatOverlay::on_ready() {
  fill_parent();
  hear(resized, [this] { layout_thermal_banner(); });
}

void HeatOverlay::show_thermal_banner(bool shown) {
  if (shown == static_cast<bool>(banner_)) return;
  if (!shown) {
    banner_->free_later();
    banner_ = {};
    return;
  }
  auto& banner = add<Panel>("ThermalBanner");
  banner.filter = Filter::ignore_all;
  banner.set_style(thermal_panel_style(WARNING));
  auto& text = banner.add<Label>(
      "ThermalBannerText",
      services_.texts.message("Your phone is overheating — quality lowered. Take a break soon."));
  text.set_wrap(Wrap::words);
  text.set_text_align(Align::centre);
  banner_ = banner;
  layout_thermal_banner();
}

void HeatOverlay::layout_thermal_banner() {
  constexpr float LEAST = 320.0f, HIGHEST = 0.3f, TOP = 0.2f;
  if (!banner_) return;
  const Vec2f screen = size();
  const float most = screen.x - EDGE;
  const float width = std::clamp(screen.x * 0.5f, std::min(most, LEAST), most);
  const float height = std::min(banner_->min_height(width), HIGHEST * screen.y);
  banner_->set_rect({{(screen.x - width) * 0.5f, TOP * screen.y}, {width, height}});
}

void HeatOverlay::show_thermal_countdown() {
  constexpr float WIDTH = 560.0f;
  auto& shade = add<ColorRect>("ThermalShutdown", SHADE);
  shade.modal = true;
  shade.fill_parent();
  auto& card = shade.add<Panel>("ThermalShutdownCard");
  card.set_style(thermal_panel_style(CARD));
  card.centre_in_parent();
  auto& box = card.add<VBox>("Box");
  box.set_min_size({std::min(size().x - EDGE, WIDTH) - 36.0f, 0.0f});
  box.add<Label>("Title", services_.texts.message("Phone too hot"), TextTier::title)
      .set_text_align(Align::centre);
  auto& left = box.add<Label>("ThermalCountdown");
  left.set_wrap(Wrap::words);
  left.set_text_align(Align::centre);
  left.add<Upkeep>([this, &left] {
    left.set_text(services_.texts.message("Zorvane will close in {seconds} s to protect your device.",
                                          {{"seconds", std::max(0, guard_.seconds_left())}}));
  });
}

}  // namespace zrv
