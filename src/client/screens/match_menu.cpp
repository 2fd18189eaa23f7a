#include "client/screens/match_menu.h"

#include <algorithm>
#include <utility>

#include "base/features.h"
#include "client/assist/cover_run.h"
#include "client/input/controller_prompts.h"
#include "client/input/input_router.h"
#include "client/menu/move_with_focus.h"
#include "client/menu/stamp_label.h"
#include "client/menu/ui_theme.h"
#include "client/menu/upkeep.h"
#include "client/screens/match_roster.h"
#include "client/settings/presentation_settings.h"
#include "client/shop/arsenal_panel.h"
#include "client/support/feedback_screens.h"
#include "client/support/safety_actions.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "engine/ui/ui_root.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr int ABOVE_THE_TITLE = 70;  // of a match that has not begun
constexpr float GAP = 12.0f, LEAST_LIST = 40.0f;
constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.35f};

StyleBox ground() {
  StyleBox style;
  style.fill = Color::hex(0x10141b);
  style.radius = 14.0f;
  style.margin = Vec2f(24.0f);
  return style;
}

}  // namespace

std::string practice_control_instructions(const ZrvTextCatalog& texts, const ZrvInputRouter& router,
                                          Mode mode) {
  using enum ZrvControllerPrompts::Action;
  const ControlLayout layout = router.prompt_layout();
  const auto told = [&](ZrvControllerPrompts::Action action) {
    return texts.message(
        ZrvControllerPrompts::get_glyph(action, layout, router.preferences, router.input()).accessible_name);
  };
  std::string lines;
  for (const auto action : {move, look, fire, reload, jump, weapon_change, menu})
    lines += told(action) + "\n";
  std::string others;
  for (const auto& glyph : ZrvControllerPrompts::fixed_controls(layout, router.preferences, router.input()))
    others += " · " + texts.message(glyph.accessible_name);
  if (!others.empty()) lines += told(aim) + " · " + told(sprint) + " · " + told(interact) + others + "\n";
  lines += texts.message(ZrvModes::has_zones(mode) ? "Objective: enter a marked zone and hold it."
                                                   : "Objective: score an elimination.");
  return lines + "\n" +
         texts.message(
             "Practice grants no online XP, credits or ad offers. Hide tips keeps the match going.");
}

// Whoever clicks beside the menu wants to play on.
MatchMenu::MatchMenu(const Services& services, const Parts& parts)
    : Button("MatchMenuShade"), services_(services), parts_(parts), panel_(add<Panel>("MatchMenuOverlay")) {
  focus_mode = FocusMode::none;
  modal = true;
  set_styles(StyleBox{.fill = SHADE});
  set_z(ABOVE_THE_TITLE);
  fill_parent();
  panel_.set_style(ground());
  hear(pressed, parts_.resume);
}

void MatchMenu::on_ready() {
  hear(ui()->resized, [this] { fit(); });
  populate("Action_Resume");
}

std::string MatchMenu::message(std::string_view text) const {
  return services_.texts.message(text);
}

void MatchMenu::populate(std::string focus) {
  panel_.drop_children();
  heading_ = {};
  footer_ = {};
  Control& room = asks() ? static_cast<Control&>(panel_.add<Scroll>("Review")) : panel_;
  auto& box = room.add<VBox>("Content");
  content_ = box;
  box.track_touch_gap(Look::separation, GAP);
  asks() ? add_leave_review(box) : writing_ ? add_feedback(box) : add_main(box);
  fit();
  if (auto* button = box.find<Button>(focus)) button->grab_focus();
}

void MatchMenu::fit() {
  constexpr Vec2f LEAST{280.0f, 220.0f};
  constexpr float WIDEST = 720.0f, EDGES = 32.0f;
  const Rect area = ui()->safe_area();
  Vec2f size = glm::max(LEAST, Vec2f(std::min(WIDEST, area.size.x - EDGES), area.size.y - EDGES));
  const Vec2f inside = size - 2.0f * panel_.style().margin;
  if (asks()) {
    const float bar = content_->above<Scroll>()->bar_width();
    size.y = std::min(size.y, content_->min_height(inside.x - 2.0f * bar) + size.y - inside.y + 1.0f);
  }
  panel_.set_rect({area.centre() - size * 0.5f, size});
  if (footer_) fit_footer(inside);
  if (heading_) fit_heading(inside);
}

// The buttons stand side by side where they fit, else one above the other, and at the end of the list where
// they would leave it no room.
void MatchMenu::fit_footer(const Vec2f& room) {
  constexpr float LEAST = 0.5f;
  float widest = 0.0f;
  int count = 0;
  for (const Control* button : footer_->controls()) {
    if (!button->shown()) continue;
    widest = std::max(widest, button->min_width());
    ++count;
  }
  const float needed =
      widest * static_cast<float>(count) + footer_->gap(Look::h_separation) * static_cast<float>(count - 1);
  footer_->set_columns(needed <= room.x ? count : 1);
  Control& place = footer_->min_height(room.x) > LEAST * room.y ? *list_ : *content_;
  move_with_focus(*footer_, place);
}

// Where it would leave the list too little room, the heading scrolls as well.
void MatchMenu::fit_heading(const Vec2f& room) {
  constexpr float LEAST = 0.5f;
  const bool stands = heading_->parent() == content_.get();
  const float heading = heading_->min_height(room.x) + content_->gap(Look::separation);
  const float others = content_->min_height(room.x) - LEAST_LIST + (stands ? 0.0f : heading);
  Control& place = room.y - others < LEAST * room.y ? *list_ : *content_;
  if (heading_->parent() == &place) return;
  heading_->move_to(place);
  heading_->move_to_index(0);
}

VBox& MatchMenu::add_list(Control& box, const char* name, std::string_view title) {
  auto& heading = box.add<VBox>("Heading");
  heading_ = heading;
  heading.track_touch_gap(Look::separation, GAP);
  heading.add<Label>("Title", message(title), TextTier::section).set_wrap(Wrap::words);
  stamp_label(heading, services_.version);
  auto& scroll = box.add<Scroll>(name);
  scroll.set_min_size({0.0f, LEAST_LIST});
  scroll.expand_y();
  auto& list = scroll.add<VBox>("List");
  list_ = list;
  list.track_touch_gap(Look::separation, GAP);
  return list;
}

void MatchMenu::add_leave_review(Control& box) {
  box.add<Label>("Question", message("LEAVE MATCH?"), TextTier::section).set_wrap(Wrap::words);
  box.add<Label>("Explanation",
                 message(practice() ? "This practice match ends."
                                    : "The match continues. Leaving may forfeit participation rewards. "
                                      "Returning later is limited by the server reservation window."))
      .set_wrap(Wrap::words);
  const auto stay = [this] {
    populate(std::exchange(leaves_for_, "") == "home" ? "Action_Leave match" : "Action_Control settings");
  };
  mark_way_back(parts_.frame.button(box, "Stay in match", stay, true));
  parts_.frame.button(box, "Confirm leave match", [&navigator = parts_.navigator, next = leaves_for_] {
    navigator.open("home");
    if (next != "home") navigator.open(next);
  });
}

void MatchMenu::ask_to_leave(std::string_view screen) {
  leaves_for_ = screen;
  populate("Action_Stay in match");
}

// The match goes on, or waits for him if it is his own.
void MatchMenu::add_feedback(Control& box) {
  VBox& list = add_list(box, "FeedbackScroll", "FEEDBACK");
  const ZrvMatch& match = parts_.played.match();
  parts_.feedback.add_form(
      list, {.mode = std::string(zrv::text(match.mode)), .map = match.map_id, .screen = "pause"});
  const auto back = [this] {
    writing_ = false;
    populate("Action_Feedback · ideas & bugs");
  };
  mark_way_back(parts_.frame.button(box, "Back to match menu", back, true)).grab_focus();
}

void MatchMenu::add_main(Control& box) {
  VBox& list = add_list(box, "RosterScroll", practice() ? "PRACTICE CONTROLS" : "MATCH CONTINUES");
  if (practice()) add_practice_help(list);
  auto& roster = list.add<MatchRoster>(services_, parts_.played.match(), parts_.played.fighter());
  list.add<Upkeep>([this, &roster] { roster.count(parts_.played.match()); });
  add_options(list);
  add_footer(box);
  auto& form = list.add<ZrvPresentationSettings>(services_, parts_.presentation);
  // "Save" is seen from everywhere in the list, as on the settings screen.
  Button& save = parts_.frame.button(*footer_, "Save", [&form] { form.commit(); });
  save.set_wrap(Wrap::none);
  save.expand_x();
  save.hide();
  form.hear(form.told, [this, &form, &save] {
    if (!form.unsaved() && save.has_focus()) resume_->grab_focus();
    save.show(form.unsaved());
    fit();
  });
}

void MatchMenu::add_practice_help(Control& list) {
  const Mode mode = parts_.played.match().mode;
  list.add<Label>("PracticeControlsHelp", practice_control_instructions(services_.texts, parts_.router, mode))
      .set_wrap(Wrap::words);
  Button& settings = parts_.frame.button(list, "Control settings", [this] { ask_to_leave("settings"); });
  settings.tooltip = message("Leave practice and open control settings.");
  if (parts_.arsenal)
    ZrvArsenalPanel::add_to(list, {.services = services_,
                                   .frame = parts_.frame,
                                   .match = *parts_.practice,
                                   .expanded = *parts_.arsenal,
                                   .populate = [this](const std::string& focus) { populate(focus); },
                                   .close_match_menu = parts_.resume});
}

void MatchMenu::add_options(Control& list) {
  const auto other_view = [this] {
    return parts_.router.view_mode() == ViewMode::third_person ? "Switch to first person"
                                                               : "Switch to third person";
  };
  Button& view = parts_.frame.button(list, other_view(), [this, &list, other_view] {
    parts_.router.toggle_view();
    list.find<Button>("ViewOption")->set_text(message(other_view()));
  });
  view.set_name("ViewOption");
  view.tooltip = message("Third person: wider view, looser aim. Aiming snaps to first person.");
  if (!practice() && parts_.safety.capture_safety_roster(parts_.played.match(), parts_.played.fighter()))
    parts_.safety.add_recent_safety_actions(list);
  if (!services_.features.brox_demo)
    parts_.frame
        .button(list, "Feedback · ideas & bugs",
                [this] {
                  writing_ = true;
                  populate("");
                })
        .tooltip = message("Send feedback without leaving the match.");
  parts_.cover_run.add_menu_options(parts_.frame, list, practice() ? &parts_.practice->bots : nullptr);
}

void MatchMenu::add_footer(Control& box) {
  auto& footer = box.add<Grid>("MatchMenuFooter", 1);
  footer_ = footer;
  footer.track_touch_gap(Look::h_separation, GAP);
  footer.track_touch_gap(Look::v_separation, GAP);
  const auto add = [&](std::string_view text, ScreenFrame::Action action, bool first = false) -> Button& {
    Button& button = parts_.frame.button(footer, text, std::move(action), first);
    button.set_wrap(Wrap::none);
    button.expand_x();
    return button;
  };
  resume_ = mark_way_back(add("Resume", parts_.resume, true));
  add("Leave match", [this] { ask_to_leave("home"); });
  if (!practice() || !parts_.lesson.state().active) return;
  Button& hide = add("Hide tips", [] {});
  hide.hear(hide.pressed, [this, &hide] {
    parts_.lesson.skip();
    resume_->grab_focus();
    hide.hide();
    fit();
  });
}

}  // namespace zrv
