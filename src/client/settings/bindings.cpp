#include "client/settings/bindings.h"

#include <algorithm>

#include "base/text.h"
#include "engine/input/input_state.h"
#include "engine/text/text_catalog.h"

namespace zrv {
namespace {

using Group = Binding::Group;

// Hands the group's bindings to `use`, with their names.
template <class Preferences, class Use>
auto with_group(Preferences& preferences, Group group, const Use& use) {
  switch (group) {
    case Group::keyboard:
      return use(preferences.bindings.codes, names_of(KeyAction{}));
    case Group::gamepad:
      return use(preferences.gamepad_bindings.codes, names_of(PadAction{}));
    case Group::menu:
      break;
  }
  return use(preferences.ui_bindings.codes, names_of(MenuAction{}));
}

std::size_t count_of(Group group) {
  const ZrvInputPreferences any;
  return with_group(any, group, [](const auto& codes, const auto&) { return codes.size(); });
}

std::string_view device_name(Group group) {
  return group == Group::keyboard ? "Keyboard" : group == Group::gamepad ? "Gamepad" : "Menu";
}

std::string_view action_name(const Binding& binding) {
  const ZrvInputPreferences any;
  return with_group(any, binding.group,
                    [&](const auto&, const auto& names) { return names[binding.action]; });
}

}  // namespace

std::string Binding::name() const {
  return lower_case(std::string(device_name(group))) + "_" + std::string(action_name(*this));
}

int Binding::code(const ZrvInputPreferences& preferences) const {
  return with_group(preferences, group,
                    [&](const auto& codes, const auto&) { return static_cast<int>(codes.at(action)); });
}

void Binding::set_code(ZrvInputPreferences& preferences, int code) const {
  with_group(preferences, group, [&](auto& codes, const auto&) {
    codes.at(action) = static_cast<std::decay_t<decltype(codes.at(action))>>(code);
  });
}

std::optional<Binding> Binding::rival(const ZrvInputPreferences& preferences, int code) const {
  for (std::size_t other = 0; other < count_of(group); ++other)
    if (const Binding one{group, other}; other != action && one.code(preferences) == code) return one;
  return std::nullopt;
}

std::string Binding::caption(const ZrvTextCatalog& texts, const ZrvInputPreferences& preferences,
                             const InputState& keyboard) const {
  std::string words(action_name(*this));
  std::ranges::replace(words, '_', ' ');
  const int bound = code(preferences);
  return texts.message(
      "{device} · {action}: {binding}",
      {{"device", texts.message(device_name(group))},
       {"action", texts.message(words)},
       {"binding", group == Group::keyboard ? keyboard.key_name(bound)
                                            : texts.message("Button {number}", {{"number", bound + 1}})}});
}

std::vector<Binding> all_bindings() {
  std::vector<Binding> all;
  for (const Group group : {Group::keyboard, Group::gamepad, Group::menu})
    for (std::size_t action = 0; action < count_of(group); ++action) all.push_back({group, action});
  return all;
}

}  // namespace zrv
