#include "client/input/web_input_router.h"

#include <gtest/gtest.h>

#include <optional>

namespace zrv {
namespace {

struct Browser {
  void send(const InputEvent& event) {
    input.apply(event);
    router.observe_browser_pointer();  // at the beginning of the frame
    router.try_capture_pointer(event);
    if (!router.handle_browser_key(event)) router.observe_event(event);
  }
  void click(bool pressed) {
    send({.kind = InputEvent::Kind::mouse_button,
          .code = static_cast<int>(MouseButton::left),
          .pressed = pressed});
  }
  void key(int code, bool pressed) { send({.code = code, .pressed = pressed}); }
  Command next() {
    router.observe_browser_pointer();
    return router.sample(++tick);
  }

  InputState input;
  bool captured = false;
  ZrvWebInputRouter router{input, [this] { return captured; }, [this](bool on) { captured = on; }};
  int tick = 0;
};

TEST(WebInputRouter, AClickTakesThePointerAndEscapeGivesItBack) {
  Browser browser;
  browser.router.set_enabled(false);
  browser.click(true);
  EXPECT_FALSE(browser.captured) << "in a menu";
  browser.click(false);
  browser.router.set_enabled(true);
  browser.send({.kind = InputEvent::Kind::touch, .pressed = true});
  EXPECT_FALSE(browser.captured) << "a finger";
  browser.click(true);
  EXPECT_TRUE(browser.captured);

  const InputEvent escape{.code = Key::escape, .pressed = true};
  EXPECT_TRUE(browser.router.handle_browser_key(escape));
  EXPECT_FALSE(browser.captured);
  EXPECT_FALSE(browser.router.handle_browser_key(escape)) << "the second one is for the menu";
}

TEST(WebInputRouter, NothingStaysHeldWhenThePointerIsGone) {
  const std::pair<const char*, void (*)(Browser&)> ways[] = {
      {"Escape", [](Browser& b) { b.key(Key::escape, true); }},
      {"the browser", [](Browser& b) { b.captured = false; }},
  };
  for (const auto& [name, lose] : ways) {
    SCOPED_TRACE(name);
    Browser browser;
    browser.click(true);
    browser.key('W', true);
    const Command before = browser.next();
    ASSERT_TRUE(before.fire && before.move_y != 0.0);
    lose(browser);
    EXPECT_FALSE(browser.next().fire);
    browser.captured = true;
    EXPECT_FALSE(browser.next().fire) << "before the button has been let go";
    browser.click(false);
    browser.click(true);
    EXPECT_TRUE(browser.next().fire);
  }
}

}  // namespace
}  // namespace zrv
