// What moves the game: the same wishes by mouse and keys, by a gamepad or by fingers, as the window hands
// them over.
#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "tools/playthrough/played_game.h"

namespace zrv {

enum class InHand : std::uint8_t { keys, pad, touch };
constexpr std::array<std::string_view, 3> names_of(InHand) {
  return {"keys", "pad", "touch"};
}
// The kind of device that has such hands.
Features features_for(InHand device);

// A finger drags the list that it stands in as far as it takes to see the control.
void bring_into_view(PlayedGame& game, const Control& control);

class Hands {
 public:
  static std::unique_ptr<Hands> with(InHand device, PlayedGame& game);
  virtual ~Hands() = default;

  // --- In menus. False when nobody can press it.
  virtual bool press(std::string_view button) = 0;
  virtual void go_back() = 0;

  // --- In a match. To the right and ahead, up to 1.
  virtual void walk(const Vec2f& way) = 0;
  virtual void sprint(bool held) = 0;
  virtual void fire(bool held) = 0;
  virtual void jump() = 0;
  virtual void reload() = 0;
  // Turns to the left and upwards, in radians, within this frame.
  virtual void turn(const Vec2& by, double seconds) = 0;
  virtual void open_menu() = 0;

 protected:
  explicit Hands(PlayedGame& game) : game_(game) {}
  UiRoot& ui() { return game_.app.display().ui(); }
  const ZrvInputPreferences& bound() { return game_.app.input().preferences; }

  PlayedGame& game_;
};

}  // namespace zrv
