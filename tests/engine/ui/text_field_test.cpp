#include "engine/ui/text_field.h"

#include <gmock/gmock.h>

#include "engine/window/window.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

using testing::ElementsAre;

TEST(TextField, TakesTypedTextOnlyWithTheFocus) {
  Screen screen;
  auto& field = screen.ui.add<TextField>("Name");
  field.set_rect({{0, 0}, {200, 50}});
  field.set_limit(4);
  std::string submitted;
  const Connection sent = field.submitted.connect([&](const std::string& text) { submitted = text; });
  const auto type = [&](const char* text) {
    return screen.tree.input({.kind = InputEvent::Kind::text, .text = text});
  };
  EXPECT_FALSE(type("x"));
  screen.tap(field);
  for (const char* text : {"ä", "b\n", "cdef"}) type(text);
  EXPECT_EQ(field.text(), "äb c");
  screen.tree.input({.code = Key::left, .pressed = true, .ctrl = true});
  screen.key(Key::backspace);
  screen.key(Key::home);
  screen.key(Key::remove);
  screen.key(Key::enter);
  EXPECT_EQ(submitted, "bc");
  screen.touch(0, {500, 500});
  EXPECT_FALSE(field.has_focus()) << "a touch elsewhere ends the typing";
}

TEST(TextField, ArrowsLeaveALongTextAtItsEnds) {
  Screen screen;
  Button& above = add_button(screen.ui, "Above", {{0, 0}, {200, 50}});
  auto& field = screen.ui.add<TextArea>("Text");
  field.set_rect({{0, 100}, {200, 100}});
  field.set_text("one\ntwo");
  screen.ui.layout();
  field.grab_focus();
  screen.key(Key::up);
  screen.key(Key::up);
  EXPECT_TRUE(field.has_focus());
  screen.tree.input({.code = Key::up, .pressed = true, .repeat = true});
  EXPECT_TRUE(field.has_focus()) << "not while it is held";
  screen.key(Key::up);
  EXPECT_TRUE(above.has_focus());
}

// Phones write on a screen of its own, which takes the place of the one with the field.
TEST(TextField, MayLeaveAsItGetsTheFocus) {
  Screen screen;
  auto& page = screen.ui.add<Control>("Page");
  auto& field = page.add<TextField>("Name");
  field.set_rect({{0, 0}, {200, 50}});
  field.hear(field.focus_changed, [&](bool) { page.drop_children(); });
  EXPECT_TRUE(screen.touch(0, {20, 20}));
  EXPECT_FALSE(page.controls().empty());
  EXPECT_TRUE(screen.touch(0, {20, 20}, false));
  EXPECT_TRUE(page.controls().empty());
  EXPECT_EQ(screen.ui.focused(), nullptr);
}

// As every chat does: empty the field, then send what stood in it.
TEST(TextField, TellsATextThatItsReceiverMayClear) {
  Screen screen;
  auto& field = screen.ui.add<TextField>("Chat");
  std::vector<std::string> told;
  const auto clear = [&](const std::string& text) {
    field.set_text("");
    told.push_back(text);
  };
  field.hear(field.submitted, clear);
  field.grab_focus();
  field.set_text("hello everybody, how are you?");
  screen.key(Key::enter);
  field.hear(field.changed, clear);
  screen.tree.input({.kind = InputEvent::Kind::text, .text = "a long line that was pasted"});
  EXPECT_THAT(told, ElementsAre("hello everybody, how are you?", "a long line that was pasted"));
}

class FrenchWindow : public Window {
 public:
  FrenchWindow() : Window(Kind::headless) { input_.keyboard_changed({{'A', "Q"}, {'Q', "A"}}); }
  News poll() override { return {}; }
  void present() override {}
  Vec2i size() const override { return {800, 600}; }
  void type_text(bool, const PixelRect&) override {}
  void set_clipboard(const std::string& text) override { copied = text; }

  std::string copied;
};

TEST(TextField, ShortcutsAreWhatIsPrintedOnTheKeys) {
  FrenchWindow window;
  Screen screen;
  screen.ui.serve(&window);
  auto& field = screen.ui.add<TextField>("Name");
  field.set_text("salut");
  field.grab_focus();
  for (const int place : {'Q', 'C'}) screen.tree.input({.code = place, .pressed = true, .ctrl = true});
  EXPECT_EQ(window.copied, "salut");
}

TEST(TextEdit, KeepsForeignTextClean) {
  TextEdit edit;
  edit.set_text(
      "a\xff"
      "b\x01"
      "c\td");
  EXPECT_EQ(edit.text(), "abc d");
  edit.limit = 6;
  edit.select_all();
  EXPECT_TRUE(edit.insert("♥♥♥♥♥♥♥"));
  EXPECT_EQ(edit.text(), "♥♥♥♥♥♥") << "the limit counts characters, and what is replaced makes room";
  edit.move_by(-2, true);
  EXPECT_EQ(edit.selected(), "♥♥");
  EXPECT_FALSE(edit.insert("\x02"));
  EXPECT_TRUE(edit.erase_before());
  EXPECT_EQ(edit.text(), "♥♥♥♥");
}

}  // namespace
}  // namespace zrv
