#include "client/menu/focus_coordinator.h"

#include <algorithm>
#include <set>

#include "client/input/input_router.h"
#include "engine/ui/button.h"

namespace zrv {

ZrvFocusCoordinator::ZrvFocusCoordinator(ZrvMenuSemantics& semantics, ZrvInputRouter& router)
    : semantics_(semantics), router_(router), gameplay_active_(router.enabled()) {}

bool ZrvFocusCoordinator::bind_screen(std::string_view screen, const std::vector<Bound>& controls,
                                      const Rect& visible) {
  std::vector<MenuNode> nodes;
  std::set<const Control*> different;
  for (const auto& [node, control] : controls) {
    nodes.push_back(node);
    if (!control || !different.insert(control).second) return false;
  }
  if (controls.size() > MAX_BINDINGS || !semantics_.describe(screen, std::move(nodes), visible)) return false;
  if (screen != screen_) modals_ = 0;
  screen_ = screen;
  controls_.clear();
  for (std::size_t i = 0; i < controls.size(); ++i)
    controls_.emplace_back(semantics_.nodes()[i].id, controls[i].second);
  open_gate();
  return true;
}

// The control of that id; null when it can't have the focus now.
Control* ZrvFocusCoordinator::eligible(std::string_view id) const {
  if (id.empty() || semantics_.next_focus(id, 0) != id) return nullptr;
  const auto found = std::ranges::find(controls_, id, [](const auto& row) { return row.first; });
  Control* control = found == controls_.end() ? nullptr : found->second.get();
  return control && control->ui() && control->on_screen() && control->accepts_focus() ? control : nullptr;
}

bool ZrvFocusCoordinator::focus(std::string_view id) {
  Control* control = eligible(id);
  return control && control->grab_focus() && control->has_focus();
}

std::string ZrvFocusCoordinator::navigate(std::string current, int direction) {
  std::set<std::string> tried;
  for (;;) {
    current = semantics_.next_focus(current, direction);
    if (current.empty() || !tried.insert(current).second) return {};
    if (focus(current)) return current;
    if (direction == 0) direction = 1;
  }
}

bool ZrvFocusCoordinator::activate_current() {
  for (const auto& [id, control] : controls_)
    if (auto* button = dynamic_cast<Button*>(control.get()); button && button->has_focus() && eligible(id))
      return button->activate();
  return false;
}

bool ZrvFocusCoordinator::push_modal(std::string_view id, std::vector<std::string> allowed,
                                     const std::string& focused) {
  if (!semantics_.open_modal(id, std::move(allowed), focused)) return false;
  ++modals_;
  router_.clear_held_actions();
  open_gate();
  return true;
}

std::string ZrvFocusCoordinator::pop_modal() {
  if (modals_ == 0) return {};
  --modals_;
  const std::string back = semantics_.close_modal();
  open_gate();
  return focus(back) ? back : navigate({}, 1);
}

void ZrvFocusCoordinator::set_gameplay_active(bool active) {
  gameplay_active_ = active;
  open_gate();
}

void ZrvFocusCoordinator::on_application_focus(bool focused) {
  router_.set_focus(focused);
  open_gate();
}

void ZrvFocusCoordinator::on_controller_removed() {
  router_.device_removed();
  open_gate();
}

void ZrvFocusCoordinator::open_gate() {
  router_.set_enabled(gameplay_active_ && router_.focused() && modals_ == 0);
}

}  // namespace zrv
