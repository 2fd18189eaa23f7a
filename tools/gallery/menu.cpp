// What all screens are made of.
#include <memory>
#include <string>
#include <utility>

#include "client/menu/colors.h"
#include "client/menu/icons.h"
#include "client/menu/screen_frame.h"
#include "client/menu/team_shape.h"
#include "client/menu/ui_theme.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/pictures.h"
#include "engine/ui/scroll.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

Box& add_page(UiRoot& ui, const std::string& title) {
  ui.add<ColorRect>("Back", Color::hex(0x23303c)).fill_parent();
  const Rect safe = ui.safe_area();
  auto& scroll = ui.add<Scroll>("Scroll");
  scroll.fill_parent(
      {safe.left() + 32, safe.top() + 16, ui.size().x - safe.right() + 32, ui.size().y - safe.bottom() + 16});
  auto& column = scroll.add<VBox>("Column");
  column.add<Label>("Title", title, TextTier::title);
  return column;
}

void add_tiers(Control& page) {
  constexpr std::pair<TextTier, const char*> TIERS[] = {
      {TextTier::title, "Title: RUN THE BLOCK"},
      {TextTier::section, "Section: Your crew"},
      {TextTier::body, "Body: The first to hold two corners wins."},
      {TextTier::button, "Button: Quick match"},
      {TextTier::price, "Price: 1,200 gold"},
      {TextTier::metadata, "Metadata: 14 matches played"},
      {TextTier::disclosure, "Disclosure: Purchases are final."},
      {TextTier::hud_score, "HUD score: 128 : 117"},
      {TextTier::hud_status, "HUD status: Zone contested"},
      {TextTier::caption, "Caption: “Nice hat.”"}};
  auto& column = page.add<VBox>("Tiers");
  column.set_gap(Look::separation, 4.0f);
  for (const auto& [tier, text] : TIERS) column.add<Label>("Tier", text, tier).set_wrap(Wrap::words);
}

// One button in each state, as mouse and fingers would leave them all at once.
void add_states(Control& page, const std::string& name, Button::Form form, bool primary) {
  auto& row = page.add<Flow>(name);
  const auto add = [&](const std::string& text) -> Button& {
    auto& button = row.add<Button>(name + text, text, form);
    button.track_touch_target({0.0f, 56.0f});
    if (primary) ZrvUiTheme::primary(button);
    return button;
  };
  add(name);
  Button& hover = add("Hover");
  hover.set_style(hover.style(Look::hover));
  hover.set_text_color(hover.text_color(Look::hover));
  add("Held");
  Button& on = add("On");
  on.set_toggle(true);
  on.set_on(true);
  add("Disabled").set_disabled(true);
}

void build_theme(const GallerySet& set) {
  Box& page = add_page(set.ui, "THEME");
  auto& columns = page.add<Grid>("Columns", ZrvUiTheme::menu_columns(set.ui.safe_area().size));
  columns.set_gap(Look::h_separation, 32.0f);
  auto& buttons = columns.add<VBox>("Buttons");
  buttons.expand_x();
  add_states(buttons, "Action", Button::Form::push, false);
  add_states(buttons, "Primary", Button::Form::push, true);
  add_states(buttons, "Check", Button::Form::check, false);
  add_states(buttons, "Option", Button::Form::option, false);
  auto& texts = columns.add<VBox>("Texts");
  texts.expand_x();
  add_tiers(texts);
  set.ui.layout();
  int finger = 1;
  for (const char* name : {"ActionHeld", "PrimaryHeld", "CheckHeld", "OptionHeld"})
    set.ui.input({.kind = InputEvent::Kind::touch,
                  .device = finger++,
                  .pressed = true,
                  .position = set.ui.find<Control>(name)->screen_rect().centre()});
  set.ui.find<Control>("ActionAction")->grab_focus();
}

constexpr const char* ICONS[] = {"fire",   "grenade", "medkit",  "view",   "aim",   "reload",
                                 "jump",   "sprint",  "info",    "menu",   "phone", "hero",
                                 "snitch", "homies",  "driveby", "crouch", "mount", "unknown"};

// Draws the icon as buttons in the match show it, switched off, and small as in a list.
void draw_sizes(Canvas& canvas, const char* icon) {
  const Vec2f big{36.0f, 36.0f}, off{104.0f, 36.0f}, small{152.0f, 36.0f};
  canvas.box(ZrvHudWidgets::round_style(ZrvHudWidgets::GLASS), {big - 30.0f, Vec2f(60.0f)});
  ZrvHudWidgets::draw_icon(canvas, icon, big, 18.0f, ZrvHudWidgets::TEXT);
  ZrvHudWidgets::draw_icon(canvas, icon, off, 18.0f, Color{1.0f, 1.0f, 1.0f, 0.4f});
  ZrvHudWidgets::draw_icon(canvas, icon, small, 10.0f, ZrvHudWidgets::GOLD);
}

void build_icons(const GallerySet& set) {
  Box& page = add_page(set.ui, "ICONS");
  auto& sides = page.add<HBox>("Sides");
  for (const Team team : {Team::red, Team::blue}) {
    sides.add<ZrvTeamShape>("Shape", team);
    sides.add<Label>("Side", team == Team::red ? "RED" : "BLUE", TextTier::section)
        .set_text_color(ZrvHudWidgets::team_color(team));
  }
  auto& icons = page.add<Flow>("Icons");
  for (const char* icon : ICONS) {
    auto& cell = icons.add<VBox>(icon);
    cell.set_gap(Look::separation, 0.0f);
    cell.add<Label>("Name", icon, TextTier::metadata);
    auto& drawing = cell.add<Control>("Icon");
    drawing.set_min_size({180.0f, 72.0f});
    drawing.paint = [icon](Canvas& canvas) { draw_sizes(canvas, icon); };
  }
}

void build_frame(const GallerySet& set) {
  auto& street =
      set.ui.add<Picture>("Street", set.services.assets.texture("UI/menu-backdrop.jpg"), Picture::Fit::cover);
  street.fill_parent();
  // The frame lives as long as the page.
  const auto frame = std::make_shared<ScreenFrame>(set.ui, set.services);
  const auto nothing = [frame] {};
  Box& box = frame->shell("PRACTICE VS BOTS", "Pick a mode and a map. Bots fill the empty seats.");
  frame->button(box, "Turf War", nothing);
  frame->button(box, "Free For All", nothing);
  frame->button(box, "Team Deathmatch", nothing).set_disabled(true);
  box.add<Label>("Map", "Map", TextTier::section);
  frame->button(box, "The Block", nothing);
  box.add<Label>(
         "Notice",
         "A long text goes on and on to the end of its line, where the street behind it may be as bright "
         "as a shop window at night, and has to be read all the same without any effort.")
      .set_wrap(Wrap::words);
  Button& back = frame->fixed_menu_back(nothing);
  ZrvUiTheme::emphasis(back, false);
  frame->button(frame->footer(), "Start match", nothing, true).expand_x();
  back.grab_focus();
}

}  // namespace

GalleryPages menu_pages() {
  return {{"theme", build_theme}, {"icons", build_icons}, {"frame", build_frame}};
}

}  // namespace zrv
