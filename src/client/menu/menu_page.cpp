#include "client/menu/menu_page.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "client/menu/move_with_focus.h"
#include "client/menu/stamp_label.h"
#include "client/menu/ui_theme.h"
#include "engine/resources/assets.h"
#include "engine/scene/tween.h"
#include "engine/ui/label.h"
#include "engine/ui/pictures.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float SIDE = 32.0f;  // from the safe area to what is written
constexpr float COMPACT_TOP = 16.0f;
constexpr Color NIGHT{0.03f, 0.035f, 0.045f};
constexpr float SHADE = 0.45f;
constexpr float EMBLEM = 48.0f;  // high, at text scale 1
constexpr float EMBLEM_SHAPE = 0.78f;

// Dark where texts stand, clearer towards the right, where the street is seen.
TexturePtr make_fade(float middle, float right) {
  constexpr float LEFT = 0.94f, TURN = 0.5f;
  Image image(256, 4);
  for (int x = 0; x < image.width; ++x) {
    const float at = static_cast<float>(x) / static_cast<float>(image.width - 1);
    const float cover = at < TURN ? std::lerp(LEFT, middle, at / TURN)
                                  : std::lerp(middle, right, (at - TURN) / (1.0f - TURN));
    for (int y = 0; y < image.height; ++y) image.set_color(x, y, NIGHT.alpha(cover));
  }
  return std::make_shared<Texture>(std::move(image), Texture::Options{.mipmaps = false}, "menu fade");
}

// Texts can be read wherever they end, also over a shop window.
ThemePtr make_theme() {
  auto theme = std::make_shared<Theme>();
  theme->change("Label").outline = Outline{.color = NIGHT.alpha(0.6f), .width = 3.0f};
  return theme;
}

class Emblem : public Picture {
 public:
  explicit Emblem(TexturePtr picture) : Picture("BrandEmblem", std::move(picture), Fit::whole) {}

 protected:
  float content_width() const override { return std::round(content_height(0.0f) * EMBLEM_SHAPE); }
  float content_height(float /*width*/) const override { return std::round(EMBLEM * text_scale()); }
};

Control& add_brand(Control& content, Assets& assets) {
  auto& brand = content.add<HBox>("Brand");
  brand.set_gap(Look::separation, 10.0f);
  brand.add<Emblem>(assets.texture("UI/Brand/brand-emblem.png"));
  auto& name = brand.add<Label>("BrandName", "ZORVANE");
  name.apply_text(Font{.face = Face::display, .size = 30.0f});
  name.set_text_color(Theme::GOLD);
  name.set_outline(Outline{.color = Color::hex(0x111317), .width = 6.0f});
  return brand;
}

}  // namespace

MenuPage::MenuPage(Assets& assets, const ZrvVersion& version, std::string title, std::string subtitle)
    : Control("MenuPage") {
  filter = Filter::ignore;
  set_theme(make_theme());
  places_ = &add<Control>("Places");
  places_->filter = Filter::ignore_all;
  shade_ = &add<ColorRect>("MenuShade", NIGHT.alpha(SHADE));
  shade_->filter = Filter::ignore;
  fade_ = &add<Picture>("MenuBackground", make_fade(0.82f, 0.25f));
  scroll_ = &add<Scroll>("MenuScroll");
  content_ = &scroll_->add<VBox>("MenuContent");
  brand_ = &add_brand(*content_, assets);
  title_ = &content_->add<Label>("ScreenTitle", std::move(title), TextTier::title);
  title_->set_wrap(Wrap::words);
  description_ = &content_->add<Label>("ScreenDescription", std::move(subtitle));
  description_->set_wrap(Wrap::words);
  description_->show(!description_->text().empty());
  stamp_ = &stamp_label(*this, version);
  scroll_->hear(scroll_->scrolled, [this] { keep_stamp_clear(); });
}

void MenuPage::show_street() {
  shade_->hide();
  fade_->set_texture(make_fade(0.5f, 0.0f));
}

void MenuPage::show_place(TexturePtr picture, double seconds) {
  if (!picture || seconds <= 0.0) places_->drop_children();
  shade_->show(!picture);
  fade_->set_texture(picture ? make_fade(0.66f, 0.2f) : make_fade(0.82f, 0.25f));
  if (!picture) return;
  const NodeRef<Control> last = places_->controls().empty() ? nullptr : places_->controls().back();
  auto& place = places_->add<Picture>("Place", std::move(picture), Picture::Fit::cover);
  place.fill_parent();
  if (!last) return;
  place.add<Tween>(
      seconds, [&place](float part) { place.opacity = part; },
      [last] {
        if (last) last->free_later();
      });
}

Control& MenuPage::footer() {
  if (!footer_) footer_ = &add<HBox>("FixedMenuFooter");
  return *footer_;
}

void MenuPage::fit() {
  brand_->show(!ZrvUiTheme::compact(ui()->safe_area().size));
}

// Where the stamp stands in the content's room, a long title or scrolled content would run through it.
void MenuPage::keep_stamp_clear() {
  const float title = scroll_->rect().left() + ui()->fonts().width(title_->font(), title_->text());
  const bool free = scroll_->offset() == 0 && title < stamp_->rect().left();
  stamp_->show(free || stamp_->rect().bottom() <= scroll_->rect().top());
}

// Fits the page between two layouts, never in the middle of one.
void MenuPage::on_frame(double /*seconds*/) {
  settle_footer();
}

void MenuPage::settle_footer() {
  if (!footer_ || (footer_->parent() != this) == footer_scrolls_) return;
  move_with_focus(*footer_, footer_scrolls_ ? *content_ : static_cast<Control&>(*this));
  if (footer_scrolls_) scroll_->set_offset(0);  // a page opens at its top
}

void MenuPage::on_layout() {
  const Rect safe = ui()->safe_area();
  const float top = ZrvUiTheme::compact(safe.size) ? COMPACT_TOP : SIDE;
  const float width = std::min(safe.size.x, ZrvUiTheme::MENU_WIDTH_CAP + 2.0f * SIDE) - 2.0f * SIDE;
  Rect room{{safe.centre().x - width * 0.5f, safe.top() + top}, {width, safe.size.y - top - SIDE}};
  for (Control* ground : {places_, shade_, static_cast<Control*>(fade_)})
    place(*ground, {{0.0f, 0.0f}, size()});
  const Vec2f stamp = stamp_->min_size();
  // Low screens have no room for the stamp above the content, so it stands beside the scroll bar.
  const float bar = stamp.y + 4.0f > top ? 1.5f * scroll_->bar_width() : 0.0f;
  place(*stamp_, {{room.right() - bar - stamp.x, safe.top() + std::max(2.0f, top - stamp.y - 2.0f)}, stamp});
  if (footer_) {
    constexpr float LEAST = 0.56f;  // of the room, for the content
    const float height = footer_->min_height(width), taken = height + content_->gap(Look::separation);
    footer_scrolls_ = room.size.y - taken < LEAST * room.size.y;
    if (footer_->parent() == this) {
      place(*footer_, {{room.left(), room.bottom() - height}, {width, height}});
      room.size.y -= taken;
    }
  }
  place(*scroll_, room);
  keep_stamp_clear();
}

}  // namespace zrv
