#include "client/shop/loadout_screen.h"

#include <utility>

#include "client/menu/fitting_grid.h"
#include "client/player/player.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "sim/rules/weapons.h"

namespace zrv {
namespace {

constexpr float CHOICE_HEIGHT = 52.0f;
constexpr float COLUMN_WIDTH = 440.0f;
constexpr float LABEL_WIDTH = 96.0f;

// clang-format off
struct SlotRow { LoadoutSlot slot; std::string_view label, store_slot; bool offers_none; };
constexpr SlotRow LOADOUT_SLOTS[] = {
  {LoadoutSlot::sidearm,     "Pistol",     "pistol",     false},
  {LoadoutSlot::rifle,       "Rifle",      "rifle",      false},
  {LoadoutSlot::close,       "Shotgun",    "shotgun",    false},
  {LoadoutSlot::mag_sidearm, "Pistol mag", "mag_pistol", true},
  {LoadoutSlot::mag_rifle,   "Rifle mag",  "mag_rifle",  true},
  {LoadoutSlot::armor,       "Armor",      "armor",      true},
};
// clang-format on

}  // namespace

// A weapon that was never chosen is the default one.
std::string LoadoutScreen::chosen(LoadoutSlot slot) const {
  const auto weapon = [this](Slot of) { return std::string(text(ZrvRules::model_for(of, kit_.model(of)))); };
  switch (slot) {
    case LoadoutSlot::sidearm:
      return weapon(Slot::sidearm);
    case LoadoutSlot::rifle:
      return weapon(Slot::rifle);
    case LoadoutSlot::close:
      return weapon(Slot::close);
    case LoadoutSlot::mag_sidearm:
      return std::string(text(kit_.mag_sidearm));
    case LoadoutSlot::mag_rifle:
      return std::string(text(kit_.mag_rifle));
    case LoadoutSlot::armor:
      return std::string(text(kit_.armor));
  }
  return "";
}

void LoadoutScreen::choose(LoadoutSlot slot, const std::string& id) {
  const std::optional<Model> model = id.empty() ? std::nullopt : from_text<Model>(id);
  const Mag mag = from_text<Mag>(id).value_or(Mag::none);
  switch (slot) {
    case LoadoutSlot::sidearm:
      kit_.sidearm = model;
      break;
    case LoadoutSlot::rifle:
      kit_.rifle = model;
      break;
    case LoadoutSlot::close:
      kit_.close = model;
      break;
    case LoadoutSlot::mag_sidearm:
      kit_.mag_sidearm = mag;
      break;
    case LoadoutSlot::mag_rifle:
      kit_.mag_rifle = mag;
      break;
    case LoadoutSlot::armor:
      kit_.armor = from_text<Armor>(id).value_or(Armor::none);
      break;
  }
}

Task<> LoadoutScreen::open_loadout() {
  const ZrvTextCatalog& texts = services_.texts;
  kit_ = player_.profile ? player_.profile->loadout : GameLoadout();
  Box& box = frame_.shell("LOADOUT", parts_.economy.wallet_line() + "\n" +
                                         texts.message("Pick what you carry into every match."));
  parts_.economy.end_with_sign_out(box);
  add_way_back();
  if (!parts_.store.stock) {
    const FlowGuard guard = frame_.guard({.player = true});
    co_await parts_.store.load_store();
    if (!guard.still_valid()) co_return;
  }
  auto& columns = box.add<FittingGrid>("LoadoutColumns", COLUMN_WIDTH, 2);
  auto& preview = columns.add<ZrvGearPreview>("LoadoutPreview", services_, parts_.heroes, parts_.renderer);
  preview.show_loadout(kit_);
  auto& choices = columns.add<VBox>("LoadoutChoices");
  choices.expand_x();
  add_choices(choices, preview);
  // "Save loadout" is in reach while he chooses: whoever goes back without it loses his choice.
  Button& keep = parts_.economy.action(frame_.footer(), "Save loadout", [this] { tasks_.run(save()); }, true);
  keep.expand_x();
  frame_.button(box, "Favorite hero · 10-kill reward", [this] { navigator_.open("heroes"); });
  frame_.button(box, "Buy more gear", [this] { navigator_.open("store"); });
}

void LoadoutScreen::add_choices(Control& box, ZrvGearPreview& preview) {
  const ZrvTextCatalog& texts = services_.texts;
  for (const SlotRow& slot : LOADOUT_SLOTS) {
    const std::string label = texts.message(slot.label);
    auto& line = box.add<HBox>("Slot_" + std::string(slot.store_slot));
    auto& title = line.add<Label>("Slot", label);
    title.set_wrap(Wrap::words);
    title.set_min_size({LABEL_WIDTH * title.text_scale(), 0.0f});
    auto& row = line.add<Flow>("Choices_" + std::string(slot.store_slot));
    row.expand_x();
    row.track_touch_gap(Look::h_separation, 8.0f);
    row.track_touch_gap(Look::v_separation, 8.0f);
    const std::string now = chosen(slot.slot);
    const auto add = [&](const std::string& id, std::string_view name) {
      auto& button =
          row.add<Button>("Choose_" + std::string(slot.store_slot) + "_" + id, texts.message(name));
      button.set_wrap(Wrap::words);
      button.set_toggle(true);
      button.set_group("loadout_" + std::string(slot.store_slot));
      button.track_touch_target({0.0f, CHOICE_HEIGHT});
      button.set_on_quietly(id == now);
      button.notes.accessible_name = label + " · " + texts.message(name);
      button.hear(button.pressed, [this, &preview, which = slot.slot, id] {
        frame_.play_ui_sound("ui_click");
        choose(which, id);
        preview.show_loadout(kit_, which);
      });
    };
    if (slot.offers_none) add("", "None");
    if (!parts_.store.stock) continue;
    for (const StoreItem& item : parts_.store.stock->items)
      if (item.slot == slot.store_slot && (item.owned || item.default_item)) add(item.id, item.name);
  }
}

Task<> LoadoutScreen::save() {
  const PressGuard::Turn turn = parts_.economy.begin_request("loadout");
  if (!turn) co_return;
  const FlowGuard guard = frame_.guard({.player = true});
  const Outcome saved = co_await player_.carry_out(parts_.account.save_loadout(kit_));
  parts_.economy.take_note(saved, services_.texts.message("Loadout saved."));
  if (guard.still_valid()) navigator_.open("store");
}

}  // namespace zrv
