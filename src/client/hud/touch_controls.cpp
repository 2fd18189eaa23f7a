#include "client/hud/touch_controls.h"

#include "engine/text/text_catalog.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

using ZrvHudWidgets::RoundButton;

constexpr int TREMBLE_MS = 18;

// clang-format off
struct ActionRow { TouchAction action; const char *name, *icon, *tip, *accessible_name; };
constexpr ActionRow ACTIONS[] = {
  // action               name              icon      tip       accessible name
  {TouchAction::fire,     "Touch_fire",     "fire",   "Fire",   "Fire"},
  {TouchAction::aim,      "Touch_aim",      "aim",    "Aim",    "Aim"},
  {TouchAction::reload,   "Touch_reload",   "reload", "Reload", "Reload"},
  {TouchAction::jump,     "Touch_jump",     "jump",   "Jump",   "Jump"},
  {TouchAction::sprint,   "Touch_sprint",   "sprint", "Sprint", "Sprint"},
  {TouchAction::interact, "Touch_interact", "info",   "Info",   "Nearby objective information"},
};
static_assert(std::size(ACTIONS) + 1 == rows_of(TouchAction()), "all but the grenade, which is gear");
// clang-format on

// The thumb that presses it turns the view as well: nobody has three.
class TurningButton : public RoundButton {
 public:
  TurningButton(ZrvInputRouter& router, const Clock& clock, std::string name, std::string icon)
      : RoundButton(clock, std::move(name), std::move(icon)), router_(router) {}

 protected:
  bool on_pointer(const PointerEvent& event) override {
    if (event.kind == PointerEvent::Kind::move && held())
      router_.touch_look(event.moved * ui()->pixels_a_unit());
    return RoundButton::on_pointer(event);
  }

 private:
  ZrvInputRouter& router_;
};

}  // namespace

TouchControls::TouchControls(const Services& services, ZrvInputRouter& router)
    : Control("TouchControls"), movement(add<ZrvTouchPad>()), services_(services), router_(router) {
  filter = Filter::ignore;
  fill_parent();
  hear(movement.axis_changed, [this](const Vec2f& axis) { router_.set_touch_move(axis); });
  add_actions();
  add_gear();
  add_guns();
}

RoundButton& TouchControls::add_round(std::string name, std::string_view icon, const char* tip,
                                      const char* accessible_name, bool turns) {
  RoundButton& button = turns
                            ? add<TurningButton>(router_, services_.clock, std::move(name), std::string(icon))
                            : add<RoundButton>(services_.clock, std::move(name), std::string(icon));
  button.tooltip = services_.texts.message(tip);
  button.notes.accessible_name = services_.texts.message(accessible_name);
  return button;
}

void TouchControls::tremble(Button& button) {
  hear(button.down, [this] {
    if (ui()->device().handheld && ui()->window()) ui()->window()->vibrate(TREMBLE_MS);
  });
}

void TouchControls::add_actions() {
  for (const ActionRow& row : ACTIONS) {
    const bool turns = row.action == TouchAction::fire || row.action == TouchAction::aim;
    RoundButton& button = add_round(row.name, row.icon, row.tip, row.accessible_name, turns);
    hear(button.down, [this, action = row.action] { router_.set_touch_action(action, true); });
    hear(button.up, [this, action = row.action] { router_.set_touch_action(action, false); });
    tremble(button);
    actions[row.action] = &button;
  }
}

void TouchControls::add_gear() {
  RoundButton& grenade = add_round("Touch_grenade", "grenade", "Throw grenade", "Throw grenade", true);
  hear(grenade.down, [this] { router_.set_grenade_hold(true); });
  hear(grenade.up, [this] { router_.set_grenade_hold(false); });
  actions[TouchAction::grenade] = &grenade;
  medkit = &add_round("Touch_medkit", "medkit", "Use medkit", "Use medkit");
  hear(medkit->pressed, [this] {
    router_.request_medkit();
    router_.mark_touch();
  });
  view = &add_round("Touch_view", "view", "First / third person", "First / third person");
  hear(view->pressed, [this] {
    router_.toggle_view();
    router_.mark_touch();
  });
  throwable =
      &add_round("ThrowableSelect", "grenade", "Switch throwable · B / RB", "Switch frag grenade / Molotov");
  throwable->focus_mode = FocusMode::all;
  hear(throwable->pressed, [this] { router_.toggle_throwable(); });
  crouch = &add_round("Touch_crouch", "crouch", "Crouch", "Crouch toggle");
  crouch->set_toggle(true);
  hear(crouch->pressed, [this] { router_.toggle_crouch(); });
  for (RoundButton* button : {&grenade, medkit, crouch}) tremble(*button);
}

void TouchControls::add_guns() {
  for (const int slot : {3, 0, 1, 2}) {
    auto& button = add<Button>("WeaponSlot" + std::to_string(slot));
    button.focus_mode = FocusMode::none;
    hear(button.pressed, [this, slot] {
      router_.select_weapon(slot);
      router_.mark_touch();
    });
    tremble(button);
    guns[static_cast<Slot>(slot)] = &button;
  }
}

}  // namespace zrv
