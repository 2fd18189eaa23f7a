/*
 * Turns the same wishes into keys and mouse, into a gamepad's buttons and sticks, or into fingers
 * on the glass, and gives them to the game. In menus a press also runs the game for a moment, so
 * that it takes effect before the next; in a match the events wait for the frame that the caller
 * runs. Buttons that are held are remembered, and an event is sent when that changes. With
 * fingers, one right thumb looks, fires and taps, so its work is spread over several calls, and
 * turn has to be called each frame for a tap to end or a shot to begin.
 */
#include "tools/playthrough/hands.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

#include "base/random.h"
#include "engine/ui/scroll.h"

namespace zrv {
namespace {

constexpr double PER_COUNT = 0.003, PER_PIXEL = 0.004;  // radians for the mouse's counts, for a finger's way
constexpr int LEFT_THUMB = 1, RIGHT_THUMB = 2, FINGER = 3;
constexpr double MOMENT = 0.05;  // seconds between one press and the next
constexpr double LOOK = 0.35;    // for a finger, which may not seem to tap twice

// Goes on from control to control until the button has the focus.
template <class Step>
bool focus(UiRoot& ui, std::string_view name, const Step& step) {
  // The button is looked up once, but its focus is asked again after each step. The limit of 100
  // ends the search when the focus never gets there.
  const auto* button = ui.find<Button>(name);
  for (int i = 0; button && i < 100 && !button->has_focus(); ++i) step();
  return button && button->has_focus();
}

class Keys : public Hands {
 public:
  explicit Keys(PlayedGame& game) : Hands(game) {}

  bool press(std::string_view button) override {
    if (!focus(ui(), button, [this] { tap(Key::down); })) return false;
    tap(Key::enter);
    return true;
  }
  void go_back() override { tap(Key::escape); }
  void open_menu() override { tap(bound().bindings[KeyAction::menu]); }

  void walk(const Vec2f& way) override {
    // Keys know no half way, so a wish of (1, 0.3) holds only the right one. The signs keep
    // opposite keys from being held together.
    constexpr float SOME = 0.4f;
    hold(KeyAction::move_forward, way.y > SOME);
    hold(KeyAction::move_back, way.y < -SOME);
    hold(KeyAction::move_right, way.x > SOME);
    hold(KeyAction::move_left, way.x < -SOME);
  }
  void sprint(bool held) override { hold(KeyAction::sprint, held); }
  void fire(bool held) override {
    if (std::exchange(fires_, held) != held) game_.mouse(MouseButton::left, held);
  }
  // Straight to the game and not through tap below, which would run extra frames in the middle of
  // a match.
  void jump() override { game_.tap(bound().bindings[KeyAction::jump]); }
  void reload() override { game_.tap(bound().bindings[KeyAction::reload]); }
  // Turned round because a turn to the left is positive here but negative for the mouse: 0.3
  // radians to the left are -100 counts.
  void turn(const Vec2& by, double /*seconds*/) override { game_.turn(Vec2f(-by / PER_COUNT)); }

 private:
  void tap(int key) {
    game_.tap(key);
    game_.run(MOMENT);
  }
  // Sends a key only when its state changes, so walk may be called each frame.
  void hold(KeyAction action, bool held) {
    if (std::exchange(held_[static_cast<std::size_t>(action)], held) != held)
      game_.key(bound().bindings[action], held);
  }

  std::array<bool, names_of(KeyAction{}).size()> held_{};
  bool fires_ = false;
};

class Pad : public Hands {
 public:
  explicit Pad(PlayedGame& game) : Hands(game) {}

  bool press(std::string_view button) override {
    if (!focus(ui(), button, [this] { tap(PadButton::down); })) return false;
    tap(bound().ui_bindings[MenuAction::activate]);
    return true;
  }
  void go_back() override { tap(bound().ui_bindings[MenuAction::back]); }
  void open_menu() override { tap(bound().gamepad_bindings[PadAction::menu]); }

  void walk(const Vec2f& way) override {
    game_.axis(PadAxis::left_x, way.x);
    // Ahead is positive in the wish and negative on the stick.
    game_.axis(PadAxis::left_y, -way.y);
  }
  void sprint(bool held) override {
    if (std::exchange(sprints_, held) != held) game_.pad(bound().gamepad_bindings[PadAction::sprint], held);
  }
  void fire(bool held) override { game_.axis(bound().fire_axis, held ? 1.0f : 0.0f); }
  void jump() override { click(bound().gamepad_bindings[PadAction::jump]); }
  void reload() override { click(bound().gamepad_bindings[PadAction::reload]); }
  void turn(const Vec2& by, double seconds) override {
    constexpr double FULL = 3.0;  // radians a second, about
    // The stick sets a speed, so the angle is divided by the time: 0.05 radians in 1/30 second are
    // 1.5 a second, half of the stick's way. Beyond 3 a second it stays at its end and the turn
    // falls short. The seconds may not be 0.
    const Vec2 stick = glm::clamp(-by / (seconds * FULL), -1.0, 1.0);
    game_.axis(PadAxis::right_x, static_cast<float>(stick.x));
    game_.axis(PadAxis::right_y, static_cast<float>(stick.y));
  }

 private:
  // Down and up without a frame in between, for use in a match; tap adds the moment that menus
  // need.
  void click(PadButton button) {
    game_.pad(button);
    game_.pad(button, false);
  }
  void tap(PadButton button) {
    click(button);
    game_.run(MOMENT);
  }
  bool sprints_ = false;
};

// The left thumb walks, the right one does everything else in a match, and a third finger serves
// the menus. The right thumb is in one place at a time, so fire, sprint, jump, reload and turn
// have to share it.
class Touch : public Hands {
 public:
  explicit Touch(PlayedGame& game) : Hands(game) {}

  bool press(std::string_view name) override {
    const auto* button = ui().find<Button>(name);
    if (!button || !button->on_screen()) return false;
    // Comes before the tap reads where the button is, since scrolling moves it.
    bring_into_view(game_, *button);
    tap(button->screen_rect().centre());
    game_.run(LOOK);
    return true;
  }
  void go_back() override {
    game_.window->play(WindowNotice::back);
    game_.run(MOMENT);
  }
  void open_menu() override { press("MatchMenu"); }

  void walk(const Vec2f& way) override {
    constexpr float REACH = 45.0f;
    const Vec2f home = ui().find<Control>("MovementPad")->screen_rect().centre();
    // Up on the glass is negative, so a wish straight ahead puts the thumb 45 above the middle of
    // the pad, or less near the edge.
    const Vec2f wanted = on_glass(home + Vec2f(way.x, -way.y) * REACH);
    const bool walks = way != Vec2f(0.0f);
    if (std::exchange(walks_, walks) != walks) game_.touch(LEFT_THUMB, home, walks);
    if (walks) game_.drag(LEFT_THUMB, wanted, wanted - std::exchange(thumb_, wanted));
  }
  void sprint(bool wanted) override {
    // Here sprint is a switch, so it is tapped only when its state differs from the wish. While
    // the thumb fires or taps, the wish is dropped, and the caller has to repeat it.
    if (fires_ || taps_for_ > 0.0 || game_.app.input().sprint_toggle() == wanted) return;
    tap_in_match("Touch_sprint");
  }
  void fire(bool held) override {
    // Only takes the thumb away. The next turn puts it down again, on the fire button or on a free
    // place, so a shot begins there and not here.
    if (std::exchange(fires_, held) != held) lift();
  }
  void jump() override { tap_in_match("Touch_jump"); }
  void reload() override { tap_in_match("Touch_reload"); }
  // The thumb that fires drags its button along. It comes to the end of its reach or of the glass, and begins
  // anew.
  void turn(const Vec2& by, double seconds) override {
    constexpr float REACH = 130.0f;
    // A tap under way takes the whole call, and its turn is lost. Once its time is over the thumb
    // leaves the button before it goes down elsewhere to look.
    taps_for_ -= seconds;
    if (taps_for_ > 0.0) return;
    if (std::exchange(taps_, false)) lift();
    if (!turns_) put_down(fires_ ? roughly("Touch_fire") : free_place());
    // With 2 pixels a unit, 0.04 radians to the left move the thumb 0.04 / (0.004 * 2) = 5 units
    // to the left.
    const Vec2f moved(-by / (PER_PIXEL * game_.window->pixels_a_unit)), next = at_ + moved;
    // Lifting gives up this turn, and also the shot if he fires; the next call puts the thumb down
    // anew.
    if (on_glass(next) != next || glm::distance(next, began_) > REACH) return lift();
    at_ = next;
    game_.drag(RIGHT_THUMB, at_, moved);
  }

 private:
  void tap(const Vec2f& at) {
    game_.touch(FINGER, at);
    game_.touch(FINGER, at, false);
  }
  // The edge of the glass is as far as a thumb slides.
  Vec2f on_glass(const Vec2f& at) {
    constexpr float EDGE = 4.0f;
    return glm::clamp(at, Vec2f(EDGE), ui().size() - EDGE);
  }
  Vec2f roughly(std::string_view button) {
    // At most 9 units beside the middle in each direction, as a thumb doesn't hit it exactly. The
    // button has to exist.
    constexpr double OFF = 9.0;
    const Vec2f off(random_.real(-OFF, OFF), random_.real(-OFF, OFF));
    return ui().find<Button>(button)->screen_rect().centre() + off;
  }
  // Where nothing is pressed by a thumb that only looks around, in the right half and near the middle of
  // that.
  Vec2f free_place() {
    constexpr float STEP = 12.0f, THUMB = 12.0f;
    const Vec2f size = ui().size(), wish = size * Vec2f(0.7f, 0.45f);
    Vec2f best = wish;
    float nearest = std::numeric_limits<float>::max();
    // Tries points 12 units apart in the right half and keeps the one nearest to the wish whose
    // four corners, 12 units out, meet no control. If none is free, the wish itself is returned.
    for (Vec2f at = size * Vec2f(0.5f, 0.0f) + THUMB; at.y < size.y - THUMB; at.y += STEP)
      for (at.x = size.x * 0.5f + THUMB; at.x < size.x - THUMB; at.x += STEP) {
        const bool free = std::ranges::none_of(
            std::array{Vec2f(-THUMB), Vec2f(THUMB), Vec2f(-THUMB, THUMB), Vec2f(THUMB, -THUMB)},
            [&](const Vec2f& off) { return ui().meets_control(at + off); });
        if (!free || glm::distance(at, wish) >= nearest) continue;
        nearest = glm::distance(at, wish);
        best = at;
      }
    return best;
  }
  void put_down(const Vec2f& at) {
    turns_ = true;
    // The start is kept as well, because the reach in turn is measured from there.
    at_ = began_ = at;
    game_.touch(RIGHT_THUMB, at);
  }
  void lift() {
    taps_ = false;
    taps_for_ = 0.0;
    // Does nothing on the glass when the thumb is already up, so it may be called at any time.
    if (std::exchange(turns_, false)) game_.touch(RIGHT_THUMB, at_, false);
  }
  // The same thumb looks around, so that waits meanwhile.
  void tap_in_match(std::string_view button) {
    constexpr double TAP = 0.08;  // seconds
    lift();
    put_down(roughly(button));
    taps_ = true;
    // Counted down by turn: at 30 frames a second the third call after this one lifts the thumb.
    taps_for_ = TAP;
  }

  Random random_{1};
  Vec2f thumb_{0.0f};             // the left one
  Vec2f at_{0.0f}, began_{0.0f};  // the right one
  bool walks_ = false, turns_ = false, fires_ = false, taps_ = false;
  double taps_for_ = 0.0;  // seconds
};

}  // namespace

void bring_into_view(PlayedGame& game, const Control& control) {
  const auto* scroll = control.above<Scroll>();
  // Both places are read again each time, since the drag before has moved the list. The middle of
  // the control has to be inside; for one below the list the finger slides up by 100. After 20
  // drags it gives up without telling.
  for (int i = 0; scroll && i < 20; ++i) {
    const Rect seen = scroll->screen_rect();
    const float at = control.screen_rect().centre().y;
    if (at > seen.top() && at < seen.bottom()) return;
    const Vec2f from = seen.centre(), way{0.0f, at < seen.top() ? 100.0f : -100.0f};
    game.touch(FINGER, from);
    game.drag(FINGER, from + way, way);
    game.touch(FINGER, from + way, false);
    game.run(MOMENT);
  }
}

// A gamepad gets the same features as keys; only fingers make the device mobile.
Features features_for(InHand device) {
  return {.mobile = device == InHand::touch};
}

// The hands keep a reference to the game, so it has to outlive them.
std::unique_ptr<Hands> Hands::with(InHand device, PlayedGame& game) {
  switch (device) {
    case InHand::pad:
      return std::make_unique<Pad>(game);
    case InHand::touch:
      return std::make_unique<Touch>(game);
    default:
      return std::make_unique<Keys>(game);
  }
}

}  // namespace zrv
