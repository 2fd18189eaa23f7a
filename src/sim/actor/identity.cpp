#include <algorithm>

#include "base/json.h"
#include "base/utf8.h"
#include "sim/actor/actor.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_NAME = 16;

}  // namespace

std::string ZrvActor::shown_name() const {
  if (!display_name.empty()) return display_name;
  if (is_bot) return std::string(ZrvRules::bot_name(actor_id));
  return "Player " + std::to_string(actor_id);
}

void ZrvActor::set_name_from_wire(std::string_view name) {
  std::string shown(first_characters(name, MAX_NAME));
  if (shown.empty() || shown == display_name) return;
  display_name = std::move(shown);
  ++look_revision;
}

void ZrvActor::set_avatar(const Avatar& value) {
  if (avatar == value) return;
  avatar = value;
  ++look_revision;
}

void ZrvActor::apply_cosmetics(const Json& raw, const ZrvCosmetics& catalogue) {
  cosmetics = catalogue.sanitize(raw);
  look_cosmetics = ZrvCosmetics::identity(cosmetics);
  skin_styles = catalogue.styles_from(raw, cosmetics);
  ++look_revision;
}

void ZrvActor::set_look_cosmetics(const EquippedCosmetics& identity) {
  if (identity == look_cosmetics) return;
  look_cosmetics = identity;
  ++look_revision;
}

std::string ZrvActor::held_slot() const {
  const std::string own = "weapon_skin." + std::string(text(weapon.model));
  return cosmetics.contains(own) ? own : "weapon_skin.all";
}

std::string ZrvActor::held_skin() const {
  return cosmetics.empty() ? skin_view : ZrvCosmetics::effective_skin(cosmetics, weapon.model);
}

SkinStyle ZrvActor::held_style() const {
  if (cosmetics.empty()) return style_view.value_or(SkinStyle{});
  const auto style = skin_styles.find(held_slot());
  return style == skin_styles.end() ? SkinStyle{} : style->second;
}

void ZrvActor::set_skin_style(const std::string& slot, std::string_view finish, int tier,
                              const ZrvCosmetics& catalogue) {
  const auto skin = cosmetics.find(slot);
  if (skin == cosmetics.end()) return;
  tier = std::clamp(tier, 1, ZrvCosmetics::MAX_TIER);
  skin_styles[slot] = {catalogue.valid_finish(skin->second, finish, tier) ? std::string(finish) : "", tier};
}

}  // namespace zrv
