#include "client/menu/accessibility_bridge.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/hash.h"
#include "base/json.h"
#include "base/names.h"
#include "base/utf8.h"
#include "client/device/platform.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr double SECONDS_BETWEEN = 0.2;
constexpr std::size_t MAX_TYPED = 64;
constexpr float PAGE = 0.7f;  // of what is seen of a list

Json to_record(const SpokenControl& spoken) {
  const MenuNode& node = spoken.node;
  const Rect& at = node.bounds;
  Json record{{"id", node.id},
              {"name", node.name},
              {"role", text(node.role)},
              {"value", node.value},
              {"enabled", node.enabled},
              {"selected", node.selected},
              {"bounds", Json::array({at.left(), at.top(), at.size.x, at.size.y})},
              {"disabled_reason", node.disabled_reason}};
  if (spoken.fraction) record["fraction"] = *spoken.fraction;
  return record;
}

std::string signature_of(std::string_view screen, const std::vector<SpokenControl>& all) {
  std::vector<std::string> ids;
  for (const SpokenControl& one : all) ids.push_back(one.node.id);
  std::ranges::sort(ids);
  std::string signature(screen);
  for (const std::string& id : ids) signature += ":" + id;
  return signature;
}

std::vector<MenuNode> nodes_of(const std::vector<SpokenControl>& all) {
  std::vector<MenuNode> nodes;
  for (const SpokenControl& one : all) nodes.push_back(one.node);
  return nodes;
}

}  // namespace

ZrvAccessibilityBridge::ZrvAccessibilityBridge(UiRoot& ui, Control& screens, ZrvPlatform* platform)
    : Node("AccessibilityBridge"), ui_(ui), screens_(screens), platform_(platform) {
  if (!platform_) return;
  hear(platform_->accessibility_action,
       [this](const std::string& id, const std::string& action, const std::string& value, int epoch) {
         on_native_action(id, action, value, epoch);
       });
  hear(ui_.focus_moved, [this](Control* control) {
    if (control) request_focus(*control);
  });
}

void ZrvAccessibilityBridge::on_frame(double seconds) {
  until_next_ -= seconds;
  if (!platform_ || until_next_ > 0.0) return;
  until_next_ = SECONDS_BETWEEN;
  Control* dialogue = ui_.modal_control();
  Control* scope = dialogue ? dialogue : ui_.menu_keys ? &screens_ : nullptr;
  publish(scope, scope ? scope->name() : "external_or_gameplay");
}

bool ZrvAccessibilityBridge::publish(Control* scope, std::string_view screen) {
  scope_ = NodeRef<Control>(scope);
  std::vector<SpokenControl> all = scope ? spoken_controls(*scope) : std::vector<SpokenControl>();
  if (all.size() > MAX_NODES) return false;
  if (std::string signature = signature_of(screen, all); signature != signature_) {
    ++epoch_;
    signature_ = std::move(signature);
    last_payload_.clear();
  }
  const Vec2f size(ui_.device().pixels);
  if (!semantics_.describe("menu_" + sha256_hex(screen).substr(0, 24), nodes_of(all), {{0.0f, 0.0f}, size}))
    return false;
  Json nodes = Json::array();
  for (const SpokenControl& one : all) nodes.push_back(to_record(one));
  published_ = std::move(all);
  return hand_over(to_text({{"schema_version", 1},
                            {"epoch", epoch_},
                            {"width", size.x},
                            {"height", size.y},
                            {"nodes", std::move(nodes)}}));
}

// Hands the platform only what it doesn't know yet.
bool ZrvAccessibilityBridge::hand_over(const std::string& payload) {
  if (payload.size() > MAX_BYTES) return false;
  if (!ZrvNativeMethods::supports(platform_, "publish_menu")) return true;
  if (payload != last_payload_) {
    if (!platform_->publish_menu(payload)) return false;
    last_payload_ = payload;
  }
  move_focus();
  return true;
}

// A new screen takes the focus before it has been laid out, and is published only then.
void ZrvAccessibilityBridge::move_focus() {
  if (!wanted_ || !ZrvNativeMethods::supports(platform_, "focus_menu")) return;
  const auto found = std::ranges::find(published_, wanted_, &SpokenControl::control);
  if (found == published_.end()) return;
  platform_->focus_menu(found->node.id, epoch_);
  wanted_ = {};
}

void ZrvAccessibilityBridge::scroll(const std::string& way) {
  if (way != "up" && way != "down") return;
  const std::vector<Scroll*> lists = scope_->all<Scroll>();
  const auto list = std::ranges::find_if(lists, [](const Scroll* one) { return one->on_screen(); });
  if (list == lists.end()) return;
  const int page = static_cast<int>(std::lround((*list)->size().y * PAGE));
  (*list)->set_offset((*list)->offset() + (way == "down" ? page : -page));
  last_payload_.clear();
}

// What doesn't fit the control, or was meant for another screen, does nothing.
void ZrvAccessibilityBridge::on_native_action(const std::string& id, const std::string& action,
                                              const std::string& value, int epoch) {
  if (epoch != epoch_ || !scope_) return;
  if (id.empty() && action == "scroll") return scroll(value);
  const auto found = std::ranges::find(published_, id, [](const SpokenControl& one) { return one.node.id; });
  Control* control = found == published_.end() ? nullptr : found->control.get();
  if (!control || !control->on_screen() || control->going()) return;
  if (auto* button = dynamic_cast<Button*>(control); button && action == "activate") button->activate();
  if (auto* slider = dynamic_cast<Slider*>(control); slider && slider->editable() && action == "set_value") {
    const Slider::Range& range = slider->range();
    if (const auto fraction = read_real(parse_json(value).value_or(Json()), 0.0, 1.0))
      slider->set_value(range.low + *fraction * (range.high - range.low));
  }
  auto* field = dynamic_cast<TextField*>(control);
  if (field && field->editable() && action == "edit" && count_characters(value) <= MAX_TYPED) {
    field->set_text(value);
    field->changed.emit(field->text());
  }
}

}  // namespace zrv
