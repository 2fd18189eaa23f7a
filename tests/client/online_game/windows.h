// Windows of several players, the backend and a game server, all in the test's own time.
#pragma once

#include <cstdlib>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/label.h"
#include "project_paths.h"
#include "tests/server/online_match.h"
#include "tools/playthrough/played_game.h"

namespace zrv {

struct Windows : OnlineMatch {
  Windows() {
    backend.options.search_ms = 3000;
    const Json config{{"api_url", "http://127.0.0.1:" + std::to_string(line.port())},
                      {"ca_path", (folder / "authority").string()}};
    EXPECT_TRUE(write_file(folder / "authority", identities().authority.certificate));
    EXPECT_TRUE(write_file(folder / "client.json", to_text(config)));
    setenv("ZRV_CLIENT_APP_CONFIG", (folder / "client.json").c_str(), 1);
  }
  ~Windows() override { unsetenv("ZRV_CLIENT_APP_CONFIG"); }

  // The same name is the same player, also after the end of his program.
  PlayedGame& open(const std::string& name, Window::Kind kind = Window::Kind::headless) {
    games.push_back(
        std::make_unique<PlayedGame>(folder / name, kind, Features{.debug = true}, nullptr, &clock));
    games.back()->app.navigator().open("home");
    return *games.back();
  }

  // One frame of everybody.
  void frame() {
    clock.advance_ms(16);
    if (!hangs) loop.turn();
    if (!silent) line.poll();
    for (const auto& game : games) game->loop.turn();
  }
  bool until(const std::function<bool()>& done, double seconds = 60.0) {
    for (int i = 0; i < static_cast<int>(seconds * 60.0) && !done(); ++i) frame();
    return done();
  }
  void run(double seconds) {
    until([] { return false; }, seconds);
  }

  // Skips the match up to its last moment.
  void play_to_the_end() {
    ASSERT_TRUE(until([&] { return server->world().phase == Phase::active; }));
    server->world().active_ticks = 20000;
    for (const auto& actor : server->world().actors) actor->participated_ticks = 9000;
    run(0.2);
  }

  static std::string text(PlayedGame& game, const std::string& label) {
    const auto* found = game.app.display().ui().find<Label>(label);
    return found ? found->text() : "";
  }
  bool shows(PlayedGame& game, const std::string& title, double seconds = 60.0) {
    const bool shown = until([&] { return text(game, "ScreenTitle") == title; }, seconds);
    EXPECT_TRUE(shown) << "shows " << text(game, "ScreenTitle") << ": " << text(game, "ScreenDescription");
    return shown;
  }
  // With a click in its middle, once it can be pressed.
  void press(PlayedGame& game, const std::string& name) {
    run(0.3);  // or the click would be the second of a pair
    UiRoot& ui = game.app.display().ui();
    const auto button = [&] { return ui.find<Button>(name); };
    ASSERT_TRUE(until([&] {
      const Control* above = ui.modal_control();
      return button() && !button()->disabled() && button()->on_screen() &&
             (!above || button()->is_inside(*above));
    })) << name;
    button()->grab_focus();  // scrolls to it
    frame();
    const Vec2f at = button()->screen_rect().centre();
    game.window->play({.kind = InputEvent::Kind::mouse_motion, .position = at});
    for (const bool down : {true, false})
      game.window->play({.kind = InputEvent::Kind::mouse_button,
                         .code = static_cast<int>(MouseButton::left),
                         .pressed = down,
                         .position = at});
    frame();
  }

  // For whoever wants to know what the player saw. Windows that draw nothing leave none.
  void keep_picture(const PlayedGame& game, const std::string& name) const {
    if (!game.window->draws()) return;
    const std::vector<std::uint8_t> png = encode_png(game.window->picture());
    const std::filesystem::path pictures = std::filesystem::path(ZRV_BUILD_DIR) / "pictures" / "online";
    EXPECT_TRUE(
        write_file(pictures / (name + ".png"), {reinterpret_cast<const char*>(png.data()), png.size()}));
  }

  bool silent = false;  // the backend takes calls and never answers
  bool hangs = false;   // the game server does nothing
  std::vector<std::unique_ptr<PlayedGame>> games;
};

}  // namespace zrv
