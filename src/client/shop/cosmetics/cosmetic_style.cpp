// How a skin is finished, and which tier it has.
#include <algorithm>
#include <array>

#include "client/player/player.h"
#include "client/shop/cosmetics/cosmetic_store.h"
#include "client/shop/price_button.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float LEAST_WIDTH = 80.0f;
constexpr int FINISHES_FROM = 2;  // the tier at which a skin may wear all of its own

constexpr std::array<std::string_view, 5> FINISH_NAMES{"Matte", "Satin", "Glossy", "Metallic", "Chrome"};
constexpr std::array<std::string_view, 4> TIER_NAMES{"", "Mk I", "Mk II", "Mk III"};

std::string_view finish_name(std::string_view finish) {
  const auto* found = std::ranges::find(ZrvCosmetics::FINISHES, finish);
  if (found == ZrvCosmetics::FINISHES.end()) return "Stock";
  return FINISH_NAMES[static_cast<std::size_t>(found - ZrvCosmetics::FINISHES.begin())];
}

std::string tier_name(int tier) {
  return std::string(TIER_NAMES[static_cast<std::size_t>(std::clamp(tier, 1, ZrvCosmetics::MAX_TIER))]);
}

}  // namespace

// A finish that the owned tier may not wear yet is shown on a higher tier.
SkinStyle ZrvCosmeticStore::preview_style(std::string_view skin) const {
  if (skin.empty()) return {};
  const bool looked_at = skin == preview_id_;
  SkinStyle style{.tier = looked_at && preview_tier_ > 0 ? preview_tier_ : parts_.wardrobe.skin_tier(skin)};
  if (looked_at) {
    style.finish = preview_finish_;
  } else {
    const auto& finishes = parts_.wardrobe.cosmetics_view().finishes;
    const auto worn = finishes.find(parts_.catalogue.slot_for(skin));
    if (worn != finishes.end()) style.finish = worn->second;
  }
  const auto allowed = [&](int tier) { return parts_.catalogue.valid_finish(skin, style.finish, tier); };
  if (!allowed(std::max(style.tier, FINISHES_FROM))) style.finish.clear();
  if (!allowed(style.tier) && allowed(FINISHES_FROM)) style.tier = FINISHES_FROM;
  return style;
}

void ZrvCosmeticStore::set_preview_style(std::string finish, int tier) {
  preview_finish_ = std::move(finish);
  preview_tier_ = std::clamp(tier, 0, ZrvCosmetics::MAX_TIER);
  render_style();
  rebuild_preview();
}

void ZrvCosmeticStore::render_style() {
  const Control* focused = ui()->focused();
  const std::string place = focused && focused->is_inside(*style_panel_) ? focused->name() : "";
  style_panel_->drop_children();
  const CatalogItem* skin = parts_.catalogue.item(preview_id_);
  const bool shown = skin && skin->kind == "weapon_skin";
  style_panel_->show(shown);
  if (!shown) return;
  auto& title = style_panel_->add<Label>(
      "StyleTitle",
      message("{name} · {tier} · Finish",
              {{"name", skin->name}, {"tier", tier_name(parts_.wardrobe.skin_tier(skin->id))}}),
      TextTier::section);
  title.set_wrap(Wrap::words);
  add_finishes(*skin);
  if (owned(skin->id)) add_upgrades(*skin);
  if (auto* button = place.empty() ? nullptr : style_panel_->find<Button>(place)) button->grab_focus();
}

void ZrvCosmeticStore::add_finishes(const CatalogItem& skin) {
  auto& row = style_panel_->add<Flow>("Finishes");
  row.track_touch_gap(Look::h_separation, 6.0f);
  row.track_touch_gap(Look::v_separation, 6.0f);
  std::vector<std::string> finishes = studio_->skins().allowed_finishes(skin.id, ZrvCosmetics::MAX_TIER);
  finishes.insert(finishes.begin(), "");
  const std::string now = preview_style(skin.id).finish;
  for (const std::string& finish : finishes) {
    const bool locked = !parts_.catalogue.valid_finish(skin.id, finish, parts_.wardrobe.skin_tier(skin.id));
    const std::string name = message(finish_name(finish));
    Button& button = small(row, "Finish_" + (finish.empty() ? "stock" : finish),
                           name + (locked ? " ·Mk II" : ""), [this, finish] { pick_finish(finish); });
    button.track_touch_target({LEAST_WIDTH, 52.0f});
    button.set_toggle(true);
    button.set_group("finishes");
    button.set_on_quietly(finish == now);
    if (locked) button.tooltip = message("Upgrade to Mk II to wear this finish. You can still preview it.");
  }
}

void ZrvCosmeticStore::add_upgrades(const CatalogItem& skin) {
  auto& row = style_panel_->add<Flow>("Upgrades");
  row.track_touch_gap(Look::h_separation, 6.0f);
  row.track_touch_gap(Look::v_separation, 6.0f);
  const int next = parts_.wardrobe.skin_tier(skin.id) + 1;
  if (next > ZrvCosmetics::MAX_TIER) {
    row.add<Label>("Complete", message("Fully upgraded · Mk III"), TextTier::metadata);
    return;
  }
  const Prices prices = parts_.wardrobe.upgrade_prices(skin.id, next);
  const auto add = [&](Currency currency, const char* name, std::string_view text, const char* purse) {
    if (!prices[currency]) return;
    const std::string caption = message(text, {{"tier", tier_name(next)}, {purse, *prices[currency]}});
    Button& button =
        small(row, name, caption,
              asking("upgrade", [this, id = skin.id, currency] { return upgrade(id, currency); }));
    button.set_text_color(color_of(currency == Currency::gold ? Money::gold : Money::cash));
  };
  add(Currency::gold, "UpgradeGold", "{tier} · {gold} gold", "gold");
  add(Currency::cash, "UpgradeCash", "{tier} · ${cash}", "cash");
  auto& hint = style_panel_->add<Label>("UpgradeHint",
                                        message(next == 2 ? "Mk II: every finish, polished and wear-free."
                                                          : "Mk III: animated energy accent and a "
                                                            "kill-counter plate."),
                                        TextTier::metadata);
  hint.set_wrap(Wrap::words);
}

// A finish is seen at once, also by those who may not wear it yet.
void ZrvCosmeticStore::pick_finish(const std::string& finish) {
  set_preview_style(finish, preview_tier_);
  const std::string& id = preview_id_;
  if (!owned(id) || !parts_.catalogue.valid_finish(id, finish, parts_.wardrobe.skin_tier(id))) return;
  chosen_ = {id, finish};
  ask("", [this] { return wear_finish(); });  // whoever goes back at once means it
}

// Whoever chooses another one before the answer comes wears that.
Task<std::string> ZrvCosmeticStore::wear_finish() {
  Outcome done;
  std::pair<std::string, std::string> worn;
  do {
    worn = chosen_;
    const auto& [id, finish] = worn;
    done =
        co_await player_.carry_out(parts_.wardrobe.equip_cosmetic(parts_.catalogue.slot_for(id), id, finish));
  } while (done.ok && worn != chosen_);
  co_return done.ok ? message("Finish set: {finish}.", {{"finish", message(finish_name(worn.second))}})
                    : message("Couldn't change the finish right now.");
}

// Nobody pays for another tier than he has read of, if he has got that one on another device.
Task<std::string> ZrvCosmeticStore::upgrade(std::string id, Currency currency) {
  const int last = parts_.wardrobe.skin_tier(id);
  co_await parts_.wardrobe.load_cosmetics();
  Outcome done{.ok = true};
  if (parts_.wardrobe.skin_tier(id) == last) {
    Task<Outcome> paying =
        pay([this, id, currency] { return parts_.wardrobe.upgrade_cosmetic(id, currency); });
    done = co_await std::move(paying);
  }
  if (preview_id_ == id) preview_tier_ = 0;
  co_return told_of_upgrade(done, id);
}

std::string ZrvCosmeticStore::told_of_upgrade(const Outcome& upgraded, std::string_view skin) const {
  if (upgraded.ok)
    return message("Upgraded to {tier}.", {{"tier", tier_name(parts_.wardrobe.skin_tier(skin))}});
  if (upgraded.code == "insufficient_funds") return message("Not enough for that upgrade yet.");
  return upgraded.unclear ? not_confirmed() : message("Upgrade didn't go through. Nothing was charged.");
}

}  // namespace zrv
