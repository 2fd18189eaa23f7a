#include "client/menu/screen_frame.h"

#include <algorithm>
#include <cassert>

#include "client/menu/menu_page.h"
#include "client/menu/ui_theme.h"
#include "engine/sound/sound.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float BUTTON_HEIGHT = 56.0f;
constexpr float UI_SOUND_DB = -10.0f;
constexpr std::string_view WAY_BACK = "way_back";

// Buttons that others look up under another name than their text.
constexpr std::pair<std::string_view, std::string_view> ACTION_IDS[] = {
    {"Quick match", "Find public match"},
    {"Join crew with code", "Join with code"},
};

std::string action_name(std::string_view text) {
  const auto* alias = std::ranges::find(ACTION_IDS, text, [](const auto& row) { return row.first; });
  return "Action_" + std::string(alias == std::end(ACTION_IDS) ? text : alias->second);
}

}  // namespace

Button& mark_way_back(Button& button) {
  button.tags.set(WAY_BACK);
  return button;
}

Button* way_back(const Control& screen) {
  const auto buttons = screen.all<Button>();
  const auto found = std::ranges::find_if(buttons, [](const Button* button) {
    return button->tags.has(WAY_BACK) && button->on_screen() && !button->going();
  });
  return found == buttons.end() ? nullptr : *found;
}

ScreenFrame::ScreenFrame(UiRoot& ui, const Services& services)
    : ui_(ui),
      services_(services),
      panel_(ui.add_layer("Panel")),
      sound_(
          ui.add<SoundPlayer>("UiSound", services.mixer, nullptr, VoiceSettings{.volume_db = UI_SOUND_DB})) {
  resized_ = ui.resized.connect([this] { fit(); });
}

void ScreenFrame::clear_ui() {
  ++flow_.navigation;
  panel_.drop_children();
}

Box& ScreenFrame::shell(std::string_view title, std::string_view subtitle) {
  clear_ui();
  const ZrvTextCatalog& texts = services_.texts;
  page_ = panel_.add<MenuPage>(services_.assets, services_.version, texts.message(title),
                               texts.message(subtitle));
  page_->fill_parent();
  page_->fit();
  opened.emit();
  return page_->content();
}

void ScreenFrame::fit() {
  if (page_) page_->fit();
  laid_out.emit();
}

Button& ScreenFrame::button(Control& box, std::string_view text, Action action, bool primary) {
  auto& button = box.add<Button>(action_name(text), services_.texts.message(text));
  button.set_wrap(Wrap::words);
  button.track_touch_target({0.0f, BUTTON_HEIGHT});
  ZrvUiTheme::emphasis(button, primary);
  button.hear(button.pressed, [this, action = std::move(action)] {
    play_ui_sound("ui_click");
    action();
  });
  return button;
}

void ScreenFrame::show_street() {
  assert(page_);
  page_->show_street();
}

void ScreenFrame::show_place(TexturePtr picture, double seconds) {
  assert(page_);
  page_->show_place(std::move(picture), seconds);
}

Label& ScreenFrame::title() {
  assert(page_);
  return page_->title();
}

Label& ScreenFrame::description() {
  assert(page_);
  return page_->description();
}

Control& ScreenFrame::footer() {
  assert(page_);
  return page_->footer();
}

Button& ScreenFrame::fixed_menu_back(Action action) {
  Button& back = button(footer(), "Back", std::move(action), true);
  back.expand_x();
  return mark_way_back(back);
}

void ScreenFrame::restore_safety_fallback_focus() {
  if (ui_.focused()) return;
  for (const char* name : {"Action_Resume", "Action_Next match"})
    if (auto* button = panel_.find<Button>(name); button && button->grab_focus()) return;
  if (Button* back = way_back(panel_); back && back->grab_focus()) return;
  for (Button* button : panel_.all<Button>())
    if (button->grab_focus()) return;
}

void ScreenFrame::play_ui_sound(const std::string& id) {
  sound_.voice.sound = services_.sounds.load_sound(id);
  sound_.voice.play();
}

}  // namespace zrv
