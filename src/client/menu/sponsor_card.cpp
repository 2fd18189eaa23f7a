#include "client/menu/sponsor_card.h"

#include <cmath>
#include <cstdint>
#include <utility>

#include "base/clock.h"
#include "client/menu/brands.h"
#include "client/menu/fitting_grid.h"
#include "engine/resources/assets.h"
#include "engine/scene/timer.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

constexpr double ROTATE_SECONDS = 4.0;
constexpr float LEAST_PART = 185.0f;  // of brand and link; on narrow screens one stands below the other
constexpr Font LINK{.size = 14.0f, .line = 20.0f, .bold = true};
constexpr StyleBox GROUND{.fill = {0.05f, 0.055f, 0.07f, 0.82f},
                          .border = {1.0f, 0.78f, 0.27f, 0.55f},
                          .border_width = 1.0f,
                          .radius = 6.0f,
                          .margin = {8.0f, 8.0f}};

// The sponsor's logo, which grows with the texts beside it.
class Logo : public Picture {
 public:
  Logo(TexturePtr atlas, float side) : Picture("SponsorLogo", std::move(atlas), Fit::whole), side_(side) {
    set_align(Align::start, Align::centre);
  }

 protected:
  float content_width() const override { return std::round(side_ * text_scale()); }
  float content_height(float /*width*/) const override { return content_width(); }

 private:
  float side_;
};

}  // namespace

ZrvSponsorCard::ZrvSponsorCard(const Services& services, Variant variant, int start)
    : Panel(variant == Variant::card ? "SponsorCard" : "SponsorStrip"),
      services_(services),
      variant_(variant),
      index_(start >= 0 ? start : static_cast<int>(services.clock.unix_seconds() / ROTATE_SECONDS)) {
  filter = Filter::ignore;
  set_style(GROUND);
  auto& parts = add<FittingGrid>("Parts", LEAST_PART, 2);
  parts.filter = Filter::ignore;
  auto& row = parts.add<HBox>("Row");
  row.filter = Filter::ignore;
  row.expand_x();
  row.set_gap(Look::separation, 10.0f);
  logo_ = &row.add<Logo>(services.assets.texture("Art/Brands/brand_ui_logos.png"),
                         variant == Variant::card ? 56.0f : 36.0f);
  add_texts(row);
  add_link(parts);
  auto& timer = add<Timer>("Rotation", ROTATE_SECONDS);
  timer.hear(timer.timeout, [this] { advance(); });
  show_brand();
}

void ZrvSponsorCard::add_texts(Control& row) {
  auto& texts = row.add<VBox>("Texts");
  texts.filter = Filter::ignore;
  texts.set_gap(Look::separation, Spacing{});
  texts.set_pack(Align::centre);
  texts.expand_x();
  auto& heading =
      texts.add<Label>("SponsorHeading", services_.texts.message("Sponsored by"), TextTier::metadata);
  heading.set_text_color(Color{1.0f, 0.78f, 0.27f});
  heading.set_shorten(true);
  const bool card = variant_ == Variant::card;
  title_ = &texts.add<Label>("SponsorName", "", card ? TextTier::body : TextTier::metadata);
  title_->set_shorten(true);
  slogan_ = &texts.add<Label>("SponsorSlogan", "", TextTier::metadata);
  slogan_->set_wrap(Wrap::words);
  slogan_->show(card);
}

void ZrvSponsorCard::add_link(Control& parts) {
  link_ = &parts.add<Button>("SponsorVisit", services_.texts.message("Visit website ↗"));
  link_->apply_text(LINK);
  link_->set_align(Align::fill, Align::centre);
  link_->track_touch_target({120.0f, 48.0f});
  link_->hear(link_->down, [this] {
    if (const Brand* brand = current()) pressed_url_ = brand->url;
  });
  link_->hear(link_->pointer_left, [this] { pressed_url_.clear(); });
  link_->hear(link_->pressed, [this] { activate_link(); });
  link_->hear(link_->up, [this] { pressed_url_.clear(); });
}

void ZrvSponsorCard::on_ready() {
  hear(ui()->noticed, [this](WindowNotice notice) { take_notice(notice); });
}

void ZrvSponsorCard::take_notice(WindowNotice notice) {
  if (notice == WindowNotice::focus_lost || notice == WindowNotice::paused) {
    backgrounded_ = true;
    pressed_url_.clear();
  } else if (notice == WindowNotice::focus_gained || notice == WindowNotice::resumed) {
    backgrounded_ = false;
  }
}

const Brand* ZrvSponsorCard::current() const {
  const auto& brands = services_.brands.all();
  return brands.empty() ? nullptr : &brands[static_cast<std::size_t>(index_) % brands.size()];
}

void ZrvSponsorCard::show_brand() {
  const Brand* brand = current();
  show(brand != nullptr);
  if (!brand) return;
  if (const TexturePtr atlas = services_.assets.texture("Art/Brands/brand_ui_logos.png")) {
    const Vec2f whole(atlas->width(), atlas->height());
    logo_->set_region({brand->ui_logo.at / whole, brand->ui_logo.size / whole});
  }
  title_->set_text(variant_ == Variant::card ? brand->name : brand->name + " · " + brand->slogan);
  slogan_->set_text(brand->slogan);
  link_->set_disabled(brand->url.empty());
  link_->notes.accessible_name =
      services_.texts.message("Visit the website of {brand}", {{"brand", brand->name}});
  link_->tooltip = services_.texts.message("Open {url} in your browser", {{"url", brand->url}});
  link_->notes.disabled_reason =
      brand->url.empty() ? services_.texts.message("This sponsor has no website.") : "";
}

// Shows the next sponsor, but never under somebody's finger.
void ZrvSponsorCard::advance() {
  if (backgrounded_ || !pressed_url_.empty() || link_->has_focus()) return;
  ++index_;
  show_brand();
}

// Opens only the address that was pressed, not that of a sponsor who has come since.
void ZrvSponsorCard::activate_link() {
  const Brand* brand = current();
  if (backgrounded_ || !on_screen() || !brand || brand->url.empty() || brand->url != pressed_url_) return;
  if (open_url)
    open_url(brand->url);
  else if (Window* window = ui()->window())
    window->open_address(brand->url);
}

}  // namespace zrv
