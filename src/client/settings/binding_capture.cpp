#include "client/settings/binding_capture.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "client/menu/colors.h"
#include "client/menu/screen_frame.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr int ABOVE_SCREENS = 900;
constexpr std::int64_t LONG_PRESS_MS = 750;
constexpr float WIDTH = 520.0f, EDGE = 24.0f;
constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.7f};

}  // namespace

BindingCapture::BindingCapture(const Services& services, Wanted wanted, Offer offer)
    : Control("BindingCapture"), services_(services), wanted_(std::move(wanted)), offer_(std::move(offer)) {
  modal = true;
  set_z(ABOVE_SCREENS);
  fill_parent();
  paint = [this](Canvas& canvas) { canvas.box({.fill = SHADE}, {{0.0f, 0.0f}, size()}); };
}

void BindingCapture::on_ready() {
  const ZrvTextCatalog& texts = services_.texts;
  auto& panel = add<Panel>("Panel");
  StyleBox box = ZrvHudWidgets::pill_style(Color::hex(0x14181d), 12.0f, Theme::GOLD);
  box.margin = Vec2f(EDGE);
  panel.set_style(box);
  const auto fit = [this, &panel] {
    panel.set_min_size({std::min(WIDTH, ui()->safe_area().size.x - 2.0f * EDGE), 0.0f});
  };
  panel.hear(ui()->resized, fit);
  fit();
  panel.centre_in_parent();
  auto& column = panel.add<VBox>("Column");
  column.add<Label>("Binding", wanted_.caption, TextTier::body).set_wrap(Wrap::words);
  status_ = &column.add<Label>("Status",
                               texts.message(wanted_.group == Binding::Group::keyboard
                                                 ? "Press a keyboard key. Escape cancels."
                                                 : "Press a controller button. Hold Back to cancel."),
                               TextTier::section);
  status_->set_wrap(Wrap::words);
  auto& button = column.add<Button>("Cancel binding", texts.message("Cancel binding"));
  button.set_wrap(Wrap::words);
  button.track_touch_target({0.0f, 56.0f});
  button.hear(button.pressed, [this] { cancel(); });
  mark_way_back(button).grab_focus();
}

void BindingCapture::cancel() {
  free_later();
  cancelled.emit();
}

void BindingCapture::offer(int code) {
  if (const auto refusal = offer_(code))
    status_->set_text(*refusal);
  else
    free_later();
}

bool BindingCapture::on_input(const InputEvent& event) {
  if (event.kind == InputEvent::Kind::pad_button) {
    on_pad_button(event);
    return true;
  }
  if (event.kind != InputEvent::Kind::key || !event.pressed || event.repeat) return false;
  if (event.code == Key::escape)
    cancel();
  else if (wanted_.group == Binding::Group::keyboard && !Key::name(event.code).empty())
    offer(event.code);
  return true;
}

void BindingCapture::on_pad_button(const InputEvent& event) {
  const bool wanted = wanted_.group != Binding::Group::keyboard;
  if (!event.is_button(wanted_.back)) {
    if (event.pressed && wanted) offer(event.code);
    return;
  }
  const std::int64_t now = services_.clock.ms();
  const auto pressed = std::exchange(back_pressed_ms_, event.pressed ? std::optional(now) : std::nullopt);
  if (event.pressed || !pressed) return;
  if (now - *pressed >= LONG_PRESS_MS)
    cancel();
  else if (wanted)
    offer(event.code);
}

}  // namespace zrv
