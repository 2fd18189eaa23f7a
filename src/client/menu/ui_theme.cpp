#include "client/menu/ui_theme.h"

#include "engine/ui/button.h"
#include "engine/ui/label.h"

namespace zrv::ZrvUiTheme {

ThemePtr create(float text_scale) {
  return std::make_shared<Theme>(Theme::standard(text_scale));
}

void emphasis(Button& button, bool primary) {
  button.set_variation(primary ? "PrimaryButton" : "");
}

void focusable_label(Label& label) {
  label.focus_mode = FocusMode::all;
  label.set_style(StyleBox{.margin = Vec2f(8.0f)});
}

}  // namespace zrv::ZrvUiTheme
