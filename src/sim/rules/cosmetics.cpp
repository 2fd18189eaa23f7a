#include "sim/rules/cosmetics.h"

#include <algorithm>

#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "base/table.h"
#include "sim/rules/weapons.h"

namespace zrv {

namespace {

constexpr std::string_view SKIN_SLOT = "weapon_skin.";
constexpr std::string_view SKIN_SLOT_ALL = "weapon_skin.all";

// Anything wrong with the entry gives nothing.
std::optional<CatalogItem> parse_item(const Json& entry) {
  const auto id = read_text(field(entry, "id"));
  const auto kind = read_text(field(entry, "kind"));
  const auto name = read_text(field(entry, "name"));
  const auto gold = read_real(field(entry, "price_gold"), 0.0, INT32_MAX);
  if (!id || !kind || !name || !gold) return std::nullopt;
  CatalogItem item{.id = *id,
                   .kind = *kind,
                   .name = *name,
                   .slot = ZrvCosmetics::slot_for_id(*id, *kind),
                   .text = read_text(field(entry, "text")).value_or(""),
                   .price_gold = static_cast<int>(*gold),
                   .source = std::make_shared<const Json>(entry)};
  item.price_cents = static_cast<int>(read_real(field(entry, "price_cents"), 0.0, INT32_MAX).value_or(0.0));
  if (item.slot.empty()) return std::nullopt;
  return item;
}

}  // namespace

ZrvCosmetics::ZrvCosmetics(const Resources& resources) {
  const Json catalogue = resources.read_json("Content/cosmetics-catalog.json").value_or(Json());
  const Json& entries = field(catalogue, "items");
  if (!read_whole(field(catalogue, "version"), 1, 1) || !entries.is_array()) {
    log_error("Invalid cosmetics catalog");
    return;
  }
  for (const Json& entry : entries) {
    std::optional<CatalogItem> item = parse_item(entry);
    if (item && index_.emplace(item->id, static_cast<int>(items_.size())).second)
      items_.push_back(std::move(*item));
  }
}

int ZrvCosmetics::index_of(std::string_view id) const {
  if (id.empty()) return -1;
  const auto at = index_.find(id);
  return at == index_.end() ? -1 : at->second;
}

const CatalogItem* ZrvCosmetics::item(std::string_view id) const {
  const int index = index_of(id);
  return index < 0 ? nullptr : &items_[static_cast<std::size_t>(index)];
}

std::string ZrvCosmetics::id_at(std::int64_t index) const {
  if (index < 0 || index >= static_cast<std::int64_t>(items_.size())) return {};
  return items_[static_cast<std::size_t>(index)].id;
}

std::vector<const CatalogItem*> ZrvCosmetics::of_kind(std::string_view kind) const {
  std::vector<const CatalogItem*> found;
  for (const CatalogItem& item : items_)
    if (item.kind == kind) found.push_back(&item);
  return found;
}

std::string ZrvCosmetics::skin_model(std::string_view id) {
  constexpr std::string_view PREFIX = "skin_";
  if (!id.starts_with(PREFIX)) return {};
  id.remove_prefix(PREFIX.size());
  const auto names = [&](std::string_view model) {
    return id.size() > model.size() && id.starts_with(model) && id[model.size()] == '_';
  };
  for (std::size_t i = 0; i < ZrvRules::MODELS.size(); ++i)
    if (ZrvRules::row(static_cast<Model>(i)).slot != Slot::special && names(text(static_cast<Model>(i))))
      return std::string(text(static_cast<Model>(i)));
  return names("all") ? "all" : "";
}

std::string ZrvCosmetics::slot_for_id(std::string_view id, std::string_view kind) {
  struct Form {
    std::string_view kind, prefix, slot;
  };
  constexpr Form FORMS[] = {{"outfit", "outfit_", "outfit"},
                            {"character", "char_", "character"},
                            {"emote", "emote_", "emote"},
                            {"crew_tag", "tag_", "tag"}};
  if (kind == "weapon_skin") {
    const std::string model = skin_model(id);
    return model.empty() ? "" : std::string(SKIN_SLOT) + model;
  }
  for (const Form& form : FORMS)
    if (form.kind == kind && id.starts_with(form.prefix)) return std::string(form.slot);
  return {};
}

std::string ZrvCosmetics::slot_for(std::string_view id) const {
  const CatalogItem* known = item(id);
  return known ? known->slot : "";
}

bool ZrvCosmetics::valid_slot(std::string_view slot) {
  if (std::ranges::find(IDENTITY_SLOTS, slot) != IDENTITY_SLOTS.end() || slot == SKIN_SLOT_ALL) return true;
  if (!slot.starts_with(SKIN_SLOT)) return false;
  const auto model = from_text<Model>(slot.substr(SKIN_SLOT.size()));
  return model && *model != Model::none && ZrvRules::row(*model).slot != Slot::special;
}

bool ZrvCosmetics::fits(std::string_view slot, std::string_view id) const {
  const CatalogItem* known = item(id);
  if (!known || !valid_slot(slot)) return false;
  return known->slot == slot || (slot.starts_with(SKIN_SLOT) && known->slot == SKIN_SLOT_ALL);
}

EquippedCosmetics ZrvCosmetics::sanitize(const Json& raw) const {
  EquippedCosmetics result;
  const auto equip = [&](const std::string& slot, const Json& id) {
    if (id.is_string() && fits(slot, id.get_ref<const std::string&>())) result[slot] = id;
  };
  const Json& skins = field(raw, "weapon_skins");
  if (skins.is_array()) {
    for (const std::string_view slot : IDENTITY_SLOTS) equip(std::string(slot), field(raw, slot));
    for (const Json& entry : skins)
      if (const auto weapon = read_text(field(entry, "weapon")))
        equip(std::string(SKIN_SLOT) + *weapon, field(entry, "skin"));
  } else if (raw.is_object()) {
    for (const auto& [slot, id] : raw.items()) equip(slot, id);
  }
  return result;
}

std::string ZrvCosmetics::effective_skin(const EquippedCosmetics& equipped, Model model) {
  auto skin = equipped.find(std::string(SKIN_SLOT).append(text(model)));
  if (skin == equipped.end()) skin = equipped.find(SKIN_SLOT_ALL);
  return skin == equipped.end() ? "" : skin->second;
}

EquippedCosmetics ZrvCosmetics::identity(const EquippedCosmetics& equipped) {
  EquippedCosmetics result;
  for (const std::string_view slot : IDENTITY_SLOTS)
    if (const auto worn = equipped.find(slot); worn != equipped.end()) result.insert(*worn);
  return result;
}

std::string ZrvCosmetics::emote_text(const EquippedCosmetics& identity) const {
  const auto emote = identity.find("emote");
  const CatalogItem* worn = emote == identity.end() ? nullptr : item(emote->second);
  return worn ? worn->text : "";
}

std::string ZrvCosmetics::tag_text(const EquippedCosmetics& identity) const {
  const auto tag = identity.find("tag");
  const CatalogItem* worn = tag == identity.end() ? nullptr : item(tag->second);
  return worn ? worn->text : "";
}

EquippedCosmetics ZrvCosmetics::bot_equipped(int actor_id) const {
  std::vector<const CatalogItem*> skins = of_kind("weapon_skin");
  std::erase_if(skins, [](const CatalogItem* item) { return item->slot != SKIN_SLOT_ALL; });
  const std::vector<const CatalogItem*> tags = of_kind("crew_tag");
  EquippedCosmetics result;
  if (skins.empty()) return result;
  const auto id = static_cast<std::size_t>(actor_id);
  if (id % 3 == 0) result["weapon_skin.all"] = skins[id / 3 % skins.size()]->id;
  if (id % 4 == 1 && !tags.empty()) result["tag"] = tags[id % tags.size()]->id;
  return result;
}

}  // namespace zrv
