#include "client/menu/menu_semantics.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

#include "base/text.h"
#include "base/utf8.h"

namespace zrv {
namespace {

bool valid_id(std::string_view id) {
  const auto letter = [](char c) { return c >= 'a' && c <= 'z'; };
  return !id.empty() && id.size() <= ZrvMenuSemantics::MAX_ID_LENGTH && letter(id[0]) &&
         std::ranges::all_of(id, [&](char c) { return letter(c) || (c >= '0' && c <= '9') || c == '_'; });
}

bool real_area(const Rect& area) {
  return std::isfinite(area.at.x) && std::isfinite(area.at.y) && std::isfinite(area.size.x) &&
         std::isfinite(area.size.y) && area.size.x > 0.0f && area.size.y > 0.0f;
}

bool inside(const Rect& one, const Rect& area) {
  return one.left() >= area.left() && one.top() >= area.top() && one.right() <= area.right() &&
         one.bottom() <= area.bottom();
}

MenuUse standard_use(MenuRole role) {
  switch (role) {
    case MenuRole::button:
    case MenuRole::checkbox:
      return MenuUse::activate;
    case MenuRole::slider:
      return MenuUse::increase;
    case MenuRole::textbox:
      return MenuUse::edit;
    case MenuRole::label:
      break;
  }
  return MenuUse::none;
}

bool fits(MenuUse use, MenuRole role) {
  return use == MenuUse::none || use == standard_use(role) ||
         (role == MenuRole::slider && use == MenuUse::decrease);
}

// Fills in what was left out. False when the node can't stand on a screen.
bool complete(MenuNode& node, const Rect& visible) {
  node.name = trimmed(node.name);
  node.disabled_reason = trimmed(node.disabled_reason);
  if (!node.action) node.action = standard_use(node.role);
  const auto most = [](const std::string& text, std::size_t characters) {
    return count_characters(text) <= characters;
  };
  return valid_id(node.id) && !node.name.empty() && most(node.name, ZrvMenuSemantics::MAX_NAME_LENGTH) &&
         most(node.value, ZrvMenuSemantics::MAX_VALUE_LENGTH) &&
         most(node.disabled_reason, ZrvMenuSemantics::MAX_NAME_LENGTH) && fits(*node.action, node.role) &&
         real_area(node.bounds) && inside(node.bounds, visible) &&
         (node.enabled || !node.actionable() || !node.disabled_reason.empty());
}

bool holds(const std::vector<std::string>& all, std::string_view one) {
  return std::ranges::find(all, one) != all.end();
}

}  // namespace

bool ZrvMenuSemantics::describe(std::string_view screen, std::vector<MenuNode> nodes, const Rect& visible) {
  if (!valid_id(screen) || !real_area(visible)) return false;
  std::set<std::string> ids, names;
  for (MenuNode& node : nodes) {
    if (!complete(node, visible)) return false;
    node.id = std::string(screen) + "." + node.id;
    if (!ids.insert(node.id).second || !names.insert(node.name).second) return false;
  }
  if (screen != screen_) modals_.clear();
  screen_ = screen;
  nodes_ = std::move(nodes);
  return true;
}

// The ids that can have the focus: those that the topmost dialogue allows, else all.
std::vector<std::string> ZrvMenuSemantics::focusable() const {
  std::vector<std::string> ids;
  for (const MenuNode& node : nodes_)
    if (node.focusable()) ids.push_back(node.id);
  if (modals_.empty()) return ids;
  std::vector<std::string> allowed = modals_.back().allowed;
  std::erase_if(allowed, [&](const std::string& id) { return !holds(ids, id); });
  return allowed;
}

bool ZrvMenuSemantics::open_modal(std::string_view id, std::vector<std::string> allowed,
                                  const std::string& focused) {
  const std::vector<std::string> now = focusable();
  const std::set<std::string> different(allowed.begin(), allowed.end());
  const bool reachable =
      std::ranges::all_of(allowed, [&](const std::string& one) { return holds(now, one); });
  if (modals_.size() == MAX_MODAL_DEPTH || !valid_id(id) || allowed.empty() || !reachable ||
      different.size() != allowed.size() || !(focused.empty() || holds(now, focused)))
    return false;
  modals_.push_back({std::move(allowed), focused});
  return true;
}

std::string ZrvMenuSemantics::close_modal() {
  if (modals_.empty()) return {};
  const std::string before = std::move(modals_.back().focused_before);
  modals_.pop_back();
  return next_focus(before, 0);
}

std::string ZrvMenuSemantics::next_focus(std::string_view current, int direction) const {
  const std::vector<std::string> ids = focusable();
  if (ids.empty()) return {};
  const auto found = std::ranges::find(ids, current);
  if (found == ids.end()) return direction < 0 ? ids.back() : ids.front();
  const std::size_t count = ids.size(), step = direction < 0 ? count - 1 : direction > 0 ? 1 : 0;
  return ids[(static_cast<std::size_t>(found - ids.begin()) + step) % count];
}

}  // namespace zrv
