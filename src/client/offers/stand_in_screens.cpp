#include "client/offers/stand_in_screens.h"

#include <algorithm>
#include <utility>

#include "client/menu/screen_frame.h"
#include "client/menu/sponsor_card.h"
#include "client/menu/ui_theme.h"
#include "client/menu/upkeep.h"
#include "client/offers/debug_ads.h"
#include "client/offers/debug_platform.h"
#include "engine/resources/texture.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/pictures.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.85f};
constexpr StyleBox CARD{.fill = Color::hex(0x14171c), .radius = 14.0f, .margin = Vec2f(24.0f)};
constexpr float EDGE = 32.0f;  // both sides of the screen together
constexpr float WIDTH = 620.0f;

TexturePtr read_picture(const std::string& file) {
  const auto* bytes = reinterpret_cast<const std::uint8_t*>(file.data());
  return Texture::read({bytes, file.size()}, {}, "shared");
}

}  // namespace

StandInScreens::StandInScreens(const Services& services, DebugAds& ads, DebugPlatform& platform)
    : Control("StandInScreens"), services_(services), ads_(ads), platform_(platform) {
  filter = Filter::ignore;
  hear(ads.shown_changed, [this] { draw(); });
  hear(platform.sheet_changed, [this] { draw(); });
}

void StandInScreens::on_ready() {
  fill_parent();
  draw();
}

void StandInScreens::draw() {
  if (shade_) shade_->free_later();
  shade_ = {};
  if (platform_.sheet()) return show_sheet();
  if (ads_.shown() == DebugAds::Shown::consent_form) return show_form();
  if (ads_.shown() != DebugAds::Shown::nothing) show_ad(ads_.shown() == DebugAds::Shown::rewarded);
}

Control& StandInScreens::open(const char* name, std::string_view title, std::string_view text) {
  auto& shade = add<ColorRect>(name, SHADE);
  shade.modal = true;
  shade.fill_parent();
  shade_ = shade;
  auto& card = shade.add<Panel>("Card");
  card.set_style(CARD);
  card.centre_in_parent();
  auto& box = card.add<VBox>("Box");
  box.set_min_size({std::min(ui()->safe_area().size.x - EDGE, WIDTH) - 2.0f * CARD.margin.x, 0.0f});
  box.add<Label>("Title", services_.texts.message(title), TextTier::section).set_wrap(Wrap::words);
  if (!text.empty()) box.add<Label>("Text", services_.texts.message(text)).set_wrap(Wrap::words);
  return box;
}

Button& StandInScreens::add_button(Control& box, std::string_view text, std::function<void()> act) {
  auto& button = box.add<Button>("Action_" + std::string(text), services_.texts.message(text));
  button.set_wrap(Wrap::words);
  button.track_touch_target({0.0f, 56.0f});
  button.expand_x();
  button.hear(button.pressed, std::move(act));
  return button;
}

void StandInScreens::show_form() {
  auto& row = open("TestConsent", "Test ads", "May the ad network show advertisements?").add<HBox>("Buttons");
  mark_way_back(add_button(row, "No ads", [this] { ads_.answer(false); }));
  Button& allow = add_button(row, "Allow ads", [this] { ads_.answer(true); });
  ZrvUiTheme::primary(allow);
  allow.grab_focus();
}

void StandInScreens::show_ad(bool rewarded) {
  Control& box = open("TestAd", "Test advertisement", "");
  box.add<ZrvSponsorCard>(services_, ZrvSponsorCard::Variant::strip);
  Button& close = mark_way_back(add_button(box, "Close", [this] { ads_.close(); }));
  ZrvUiTheme::primary(close);
  close.grab_focus();
  if (!rewarded) return;
  close.add<Upkeep>([this, &close] {
    const std::int64_t seconds = (ads_.left_ms() + 999) / 1000;
    close.set_text(
        seconds > 0 ? services_.texts.message("Close without a reward · {seconds} s", {{"seconds", seconds}})
                    : services_.texts.message("Close · Reward earned"));
  });
}

void StandInScreens::show_sheet() {
  const DebugPlatform::Sheet& sheet = *platform_.sheet();
  Control& box = open("TestShareSheet", "Test share sheet", sheet.text);
  auto& picture = box.add<Picture>("Shared", nullptr, Picture::Fit::whole);
  Button& close = mark_way_back(add_button(box, "Back to the game", [this] { platform_.close(); }));
  ZrvUiTheme::primary(close);
  close.grab_focus();
  if (sheet.picture.empty()) return;
  // As large as the rest leaves room for.
  const float taken = box.min_height(box.min_width()) + 2.0f * CARD.margin.y + EDGE;
  picture.set_texture(read_picture(sheet.picture));
  picture.set_min_size({0.0f, std::max(0.0f, ui()->safe_area().size.y - taken)});
}

}  // namespace zrv
