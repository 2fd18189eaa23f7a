// Draws what the player sees of his hands with every gun: at rest, aimed, the frames after a shot, reloading
// and running; below that throwing, on the phone and with two guns.
//   zrv_hands SHEET.png [FIRST_GUN LAST_GUN]
#include <cstdio>
#include <cstdlib>

#include "base/files.h"
#include "sim/match/match.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

constexpr int WIDTH = 480, HEIGHT = 270, COLUMNS = 8;

class Hands {
 public:
  explicit Hands(int guns) : sheet_(WIDTH * COLUMNS, HEIGHT * guns) {
    game_.start_alone();
    view_ = game_.app.display().scene().find<Stage>("MatchView");
    view_->drawing = false;
  }

  void show(Model model) {
    take(model);
    keep(0.6);
    game_.mouse(MouseButton::right);
    keep(0.6);
    game_.mouse(MouseButton::right, false);
    game_.run(0.6);
    game_.mouse(MouseButton::left);
    keep(1.0 / 60.0);
    game_.mouse(MouseButton::left, false);
    keep(3.0 / 60.0);
    game_.run(0.5);
    own().weapon.ammo = 0;
    own().weapon = ZrvRules::begin_reload(own().weapon, game_.match().tick);
    const double reload = ZrvRules::stats(own().weapon).reload_ticks * ZrvRules::TICK_SECONDS;
    keep(0.25 * reload);
    keep(0.3 * reload);
    keep(0.2 * reload);
    game_.run(0.5 * reload);
    game_.key('W');
    game_.key(Key::shift);
    keep(0.7);
    game_.key(Key::shift, false);
    game_.key('W', false);
    game_.run(0.3);
  }

  void show_others() {
    take(Model::r_m4);
    game_.key('G');
    keep(0.3);
    game_.key('G', false);
    keep(0.06);
    keep(0.1);
    game_.run(2.0);
    game_.app.input().toggle_throwable();
    game_.run(0.2);
    game_.key('G');
    keep(0.3);
    game_.key('G', false);
    game_.run(1.5);
    own().phone_until = game_.match().tick + ZrvRules::PHONE_TICKS;
    own().phone_call = CallIn::homies;
    keep(0.2);
    keep(0.6);
    keep(0.6);
    game_.run(1.0);
    take(Model::p_auto);
    own().begin_dual(game_.match().tick);
    keep(0.6);
  }

  bool write(const char* file) const {
    const std::vector<std::uint8_t> png = encode_png(sheet_);
    return write_file(file, {reinterpret_cast<const char*>(png.data()), png.size()});
  }

 private:
  ZrvActor& own() { return *game_.match().get_actor(game_.fighter().actor_id); }

  void take(Model model) {
    own().place({-25.0, 0.0, 0.0}, {}, true);
    game_.app.input().set_view(-PI / 2.0, 0.0);
    const WeaponState gun = ZrvRules::weapon(ZrvRules::row(model).slot, model);
    if (gun.id == Slot::special)
      own().special = gun;
    else
      own().inventory[static_cast<std::size_t>(gun.id)] = gun;
    own().weapon = gun;
    own().weapon_slot = static_cast<int>(gun.id);
    game_.app.input().select_weapon(own().weapon_slot);
    game_.run(0.6);
  }

  // Puts the picture after so many seconds at the next place of the sheet.
  void keep(double seconds) {
    game_.run(seconds - 1.0 / 60.0);
    view_->drawing = true;
    game_.frame();
    view_->drawing = false;
    const Image shot = game_.window->picture().resized(WIDTH, HEIGHT);
    const int left = shots_ % COLUMNS * WIDTH, top = shots_ / COLUMNS * HEIGHT;
    for (int y = 0; y < HEIGHT; ++y)
      std::copy_n(shot.at(0, y), static_cast<std::size_t>(WIDTH) * 4, sheet_.at(left, top + y));
    ++shots_;
  }

  PlayedGame game_{std::filesystem::temp_directory_path() / "zrv_hands", Window::Kind::offscreen};
  Stage* view_ = nullptr;
  Image sheet_;
  int shots_ = 0;
};

}  // namespace
}  // namespace zrv

int main(int count, char** words) {
  if (count < 2) return std::puts("zrv_hands SHEET.png [FIRST_GUN LAST_GUN]"), 2;
  const int first = count > 3 ? std::atoi(words[2]) : 0, last = count > 3 ? std::atoi(words[3]) : 10;
  zrv::Hands hands(last - first + 2);
  for (int gun = first; gun <= last; ++gun) hands.show(static_cast<zrv::Model>(gun));
  hands.show_others();
  return hands.write(words[1]) ? 0 : 1;
}
