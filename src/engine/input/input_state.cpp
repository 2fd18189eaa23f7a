#include "engine/input/input_state.h"

#include <algorithm>

namespace zrv {
namespace {

void hold(std::set<int>& held, int code, bool pressed) {
  if (pressed)
    held.insert(code);
  else
    held.erase(code);
}

}  // namespace

std::string InputState::key_name(int code) const {
  const auto own = key_names_.find(code);
  return own == key_names_.end() ? Key::name(code) : own->second;
}

std::vector<int> InputState::pads() const {
  std::vector<int> ids;
  for (const auto& [id, pad] : pads_) ids.push_back(id);
  return ids;
}

std::string InputState::pad_name(int pad) const {
  const auto at = pads_.find(pad);
  return at == pads_.end() ? std::string() : at->second.name;
}

bool InputState::pad_button(int pad, PadButton button) const {
  const auto at = pads_.find(pad);
  return at != pads_.end() && at->second.buttons.contains(static_cast<int>(button));
}

float InputState::pad_axis(int pad, PadAxis axis) const {
  const auto at = pads_.find(pad);
  if (at == pads_.end()) return 0.0f;
  const auto value = at->second.axes.find(static_cast<int>(axis));
  return value == at->second.axes.end() ? 0.0f : value->second;
}

void InputState::apply(const InputEvent& event) {
  const auto pad = pads_.find(event.device);
  switch (event.kind) {
    case InputEvent::Kind::key:
      hold(keys_, event.code, event.pressed);
      break;
    case InputEvent::Kind::mouse_button:
      hold(buttons_, event.code, event.pressed);
      pointer_ = event.position;
      break;
    case InputEvent::Kind::mouse_motion:
      pointer_ = event.position;
      break;
    case InputEvent::Kind::pad_button:
      if (pad != pads_.end()) hold(pad->second.buttons, event.code, event.pressed);
      break;
    case InputEvent::Kind::pad_axis:
      if (pad != pads_.end()) pad->second.axes[event.code] = event.value;
      break;
    case InputEvent::Kind::text:
    case InputEvent::Kind::wheel:
    case InputEvent::Kind::touch:
    case InputEvent::Kind::drag:
      break;
  }
}

int InputState::finger(std::int64_t system_id, bool lifted) {
  auto at = std::ranges::find(fingers_, std::optional(system_id));
  if (at == fingers_.end()) at = std::ranges::find(fingers_, std::optional<std::int64_t>());
  if (at == fingers_.end()) at = fingers_.emplace(at);
  *at = lifted ? std::nullopt : std::optional(system_id);
  return static_cast<int>(at - fingers_.begin());
}

void InputState::release_all() {
  keys_.clear();
  buttons_.clear();
  fingers_.clear();
  for (auto& [id, pad] : pads_) {
    pad.buttons.clear();
    pad.axes.clear();
  }
}

}  // namespace zrv
