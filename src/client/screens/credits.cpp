#include "client/screens/credits.h"

#include <string>
#include <string_view>

#include "base/resources.h"
#include "client/menu/fitting_grid.h"
#include "client/menu/ui_theme.h"
#include "engine/ui/label.h"

namespace zrv {
namespace {

constexpr std::size_t PIECE = 1500;  // bytes, about a screen

constexpr float NOTICE_WIDTH = 250.0f;

struct Notice {
  std::string_view button;
  std::string_view file;
};
constexpr Notice NOTICES[] = {
    {"Game & asset notices", "Notices/THIRD-PARTY-NOTICES.txt"},
    {"Engine & dependency licenses", "Notices/DEPENDENCIES.txt"},
    {"Noto Sans license", "UI/Fonts/OFL.txt"},
    {"Noto Symbols license", "UI/Fonts/Symbols-OFL.txt"},
    {"Display font license", "UI/Fonts/Display-OFL.txt"},
};

// Shows a long text in pieces that can have the focus: so a gamepad reads on, and only what is seen gets
// drawn.
void show_notice(Control& text, std::string_view words) {
  text.drop_children();
  while (!words.empty()) {
    const std::size_t end = words.size() > PIECE ? words.find("\n", PIECE) : words.npos;
    auto& piece = text.add<Label>("Piece", std::string(words.substr(0, end)), TextTier::disclosure);
    piece.set_wrap(Wrap::words);
    ZrvUiTheme::focusable_label(piece);
    words = end == words.npos ? std::string_view() : words.substr(end + 1);
  }
}

}  // namespace

void open_credits(const ScreenKit& kit) {
  ScreenFrame& frame = kit.frame;
  const Navigator& navigator = kit.navigator;
  Box& box = frame.shell("CREDITS & LICENSES", "Zorvane · internal development build");
  const bool from_settings = navigator.has("settings");
  Button& back = mark_way_back(
      frame.button(box, from_settings ? "Back to controls" : "Back",
                   [&navigator, from_settings] { navigator.open(from_settings ? "settings" : "home"); }));
  auto& buttons = box.add<FittingGrid>("Notices", NOTICE_WIDTH, 3);
  auto& text = box.add<VBox>("Notice");
  text.set_gap(Look::separation, Spacing{});
  const auto show = [&text, &files = kit.services.files](const Notice& notice) {
    show_notice(text, files.read(notice.file).value_or(""));
  };
  for (const Notice& notice : NOTICES)
    frame.button(buttons, notice.button, [show, &notice] { show(notice); }).expand_x();
  show(NOTICES[0]);
  back.grab_focus();
}

}  // namespace zrv
