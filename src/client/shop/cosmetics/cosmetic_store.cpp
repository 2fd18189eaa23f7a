#include "client/shop/cosmetics/cosmetic_store.h"

#include <algorithm>
#include <array>

#include "client/menu/move_with_focus.h"
#include "client/people/avatar_from_photo.h"
#include "client/people/cosmetic_look.h"
#include "client/player/player.h"
#include "client/shop/cosmetics/item_swatch.h"
#include "client/shop/cosmetics/showcase.h"
#include "client/shop/price_button.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr Color NIGHT{0.03f, 0.035f, 0.05f};
constexpr float STAGE_SHARE = 0.8f;  // of the width, against the column's 1
constexpr float GAP = 10.0f;
constexpr float SMALL_GAP = 8.0f;
constexpr float WIDE_HEAD = 300.0f;  // title and wallet side by side
constexpr Vec2f SMALL_BUTTON{96.0f, 52.0f};
constexpr float BACK_HEIGHT = 56.0f;
constexpr float WIDE_ROW = 640.0f;  // holds name and buttons side by side

struct Category {
  std::string_view kind, text;
};
constexpr std::array<Category, 5> CATEGORIES{{{"weapon_skin", "SKINS"},
                                              {"outfit", "FITS"},
                                              {"character", "CHARACTERS"},
                                              {"emote", "EMOTES"},
                                              {"crew_tag", "TAGS"}}};

StyleBox card_style(bool chosen) {
  return {.fill = chosen ? Color{0.16f, 0.15f, 0.12f} : Color{0.075f, 0.085f, 0.11f},
          .border = chosen ? Theme::GOLD : Color{1.0f, 1.0f, 1.0f, 0.07f},
          .border_width = chosen ? 2.0f : 1.0f,
          .radius = 8.0f,
          .margin = Vec2f(10.0f, 8.0f)};
}

Label& add_note(Control& box, const char* name) {
  auto& note = box.add<Label>(name);
  note.set_wrap(Wrap::words);
  note.hide();
  return note;
}

}  // namespace

ZrvCosmeticStore::ZrvCosmeticStore(const ScreenKit& kit, const Parts& parts)
    : MenuScreen(kit), Control("CosmeticStore"), parts_(parts), requests_(services_.clock) {
  fill_parent();
}

void ZrvCosmeticStore::on_ready() {
  build();
  arrange();
  hear(frame_.laid_out, [this] { arrange(); });
  hear(column_->resized, [this] { call_later([this] { render(); }); });
  follow_browser();
  render();
  rebuild_preview();
  if (player_.session) tasks_.run(load());
}

Task<> ZrvCosmeticStore::load() {
  const bool heard = co_await player_.refresh_profile();  // the purse, for gold may have come
  co_await parts_.wardrobe.load_cosmetics();
  const bool open_payments = !parts_.store.unanswered().empty() || !parts_.wardrobe.unanswered().empty();
  if (heard && open_payments) ask("payments", [this] { return settle(); });
  show_state();
}

void ZrvCosmeticStore::show_state() {
  render();
  render_style();
  rebuild_preview();
}

// --- What stands on the screen

void ZrvCosmeticStore::build() {
  add<ColorRect>("OpaqueBackground", NIGHT).fill_parent();
  auto& split = add<Showcase>("StoreSplit", STAGE_SHARE);
  studio_ = &split.add<ZrvStudio>("PreviewStage", services_, parts_.catalogue, parts_.renderer);
  column_ = &split.add<VBox>("Column");
  column_->set_gap(Look::separation, GAP);

  head_ = &column_->add<VBox>("Head");
  head_->set_gap(Look::separation, GAP);
  auto& line = head_->add<HBox>("TitleLine");
  line.set_gap(Look::separation, 20.0f);
  auto& title = line.add<Label>("Title", "DRIP & IRON", TextTier::title);
  title.apply_text(Font{.face = Face::display, .size = 36.0f});
  title.set_text_color(Theme::GOLD);
  wallet_ = &line.add<Label>("Wallet", "", TextTier::metadata);
  wallet_->set_wrap(Wrap::words);
  wallet_->expand_x();
  auto& tabs = head_->add<Flow>("Categories");
  tabs.track_touch_gap(Look::h_separation, SMALL_GAP);
  tabs.track_touch_gap(Look::v_separation, SMALL_GAP);
  for (const Category& tab : CATEGORIES) {
    Button& button = frame_.button(tabs, tab.text, [this, &tab] { show_kind(tab.kind); });
    button.set_name("Tab_" + std::string(tab.kind));
    button.set_wrap(Wrap::none);
    button.set_toggle(true);
    button.set_group("cosmetic_kinds");
    button.set_on_quietly(tab.kind == category_);
    button.track_touch_target({0.0f, SMALL_BUTTON.y});
    button.expand_x();
  }

  scroll_ = &column_->add<Scroll>("Scroll");
  scroll_->expand_y();
  scrolled_ = &scroll_->add<VBox>("Scrolled");
  scrolled_->set_gap(Look::separation, GAP);
  list_ = &scrolled_->add<VBox>("Items");
  list_->set_gap(Look::separation, SMALL_GAP);

  style_panel_ = &column_->add<VBox>("StylePanel");
  style_panel_->set_gap(Look::separation, 6.0f);
  style_panel_->hide();
  status_ = &add_note(*column_, "Status");
  instructions_ = &add_note(*column_, "PaymentInstructions");
  instructions_->set_text_color(Theme::GOLD);
  crypto_row_ = &column_->add<Flow>("CryptoCoins");
  crypto_row_->track_touch_gap(Look::h_separation, SMALL_GAP);
  crypto_row_->track_touch_gap(Look::v_separation, SMALL_GAP);
  crypto_row_->hide();
  Button& back = frame_.button(*column_, "Back", [this] { closed.emit(); });
  back.set_name("Back");
  back.track_touch_target({0.0f, BACK_HEIGHT});
  mark_way_back(back);
  tabs.find<Button>("Tab_" + category_)->grab_focus();
}

// Low screens scroll all but the way back, and finish a skin where it stands in the list.
void ZrvCosmeticStore::arrange() {
  const bool low = Showcase::low(*ui());
  Control& above = low ? static_cast<Control&>(*scrolled_) : *column_;
  if (head_->parent() == &above) return;
  move_with_focus(*head_, above);
  head_->move_to_index(0);
  const int payment = low ? 1 : status_->index() + 1;
  for (Control* part : {crypto_row_, static_cast<Control*>(instructions_)}) {
    move_with_focus(*part, above);
    part->move_to_index(payment);
  }
  render();
}

// --- The list

void ZrvCosmeticStore::show_kind(std::string_view kind) {
  category_ = kind;
  scroll_->set_offset(0);
  render();
  rebuild_preview();
}

bool ZrvCosmeticStore::owned(std::string_view id) const {
  return std::ranges::count(parts_.wardrobe.cosmetics_view().owned, id) > 0;
}

bool ZrvCosmeticStore::worn(const CatalogItem& item) const {
  const EquippedCosmetics& equipped = parts_.wardrobe.cosmetics_view().equipped;
  const auto in_slot = equipped.find(item.slot);
  return in_slot != equipped.end() && in_slot->second == item.id;
}

ZrvCosmeticStore::Place ZrvCosmeticStore::focused_place() const {
  const Control* focused = ui()->focused();
  if (!focused || !focused->is_inside(*list_)) return {};
  const Control* row = focused;
  while (row->parent() != list_) row = row->parent_control();
  return {row->name(), focused->name()};
}

// What was bought has other buttons now: the player stays beside it.
void ZrvCosmeticStore::restore_focus(const Place& place) {
  auto* row = place.row.empty() ? nullptr : list_->find<Control>(place.row);
  if (!row) return;
  if (auto* same = row->find<Button>(place.button); same && same->grab_focus()) return;
  for (Button* button : row->all<Button>())
    if (button->grab_focus()) return;
}

void ZrvCosmeticStore::render() {
  const Place place = focused_place();
  const CosmeticsState& state = parts_.wardrobe.cosmetics_view();
  std::string wallet =
      message("Gold {gold} · Owned {owned}", {{"gold", gold()}, {"owned", state.owned.size()}});
  if (!parts_.wardrobe.cosmetics_online() && !mocked())
    wallet += "\n" + message("Store sync unavailable — equip what you own; buying needs a connection.");
  wallet_->set_text(std::move(wallet));
  const bool beside = column_->size().x >= WIDE_HEAD * text_scale();
  wallet_->move_to(beside ? *head_->find<Control>("TitleLine") : *head_);
  wallet_->move_to_index(1);
  style_panel_->move_to(*column_);
  style_panel_->move_to_index(scroll_->index() + 1);
  list_->drop_children();
  for (const CatalogItem* item : parts_.catalogue.of_kind(category_)) add_item(*item);
  mark_previewed();
  restore_focus(place);
}

void ZrvCosmeticStore::add_item(const CatalogItem& item) {
  auto& card = list_->add<Panel>("Item_" + item.id);
  const bool wide = column_->size().x >= WIDE_ROW * text_scale();
  Box& box = wide ? static_cast<Box&>(card.add<HBox>("Row")) : card.add<VBox>("Row");
  box.set_gap(Look::separation, SMALL_GAP);
  auto& title = wide ? static_cast<Control&>(box) : box.add<HBox>("Title");
  if (!wide) title.set_gap(Look::separation, SMALL_GAP);
  add_swatch(title, item);
  auto& name = title.add<Label>("Name");
  const std::string mark = worn(item) ? message("EQUIPPED") : owned(item.id) ? message("OWNED") : "";
  name.set_text(mark.empty() ? item.name : item.name + " · " + mark);
  if (!mark.empty()) name.set_text_color(Theme::GOLD);
  name.set_wrap(Wrap::words);
  name.expand_x();
  auto& actions = wide ? static_cast<Control&>(box) : box.add<Flow>("Actions");
  if (!wide) {
    actions.track_touch_gap(Look::h_separation, SMALL_GAP);
    actions.track_touch_gap(Look::v_separation, SMALL_GAP);
  }
  add_actions(actions, item);
  for (Button* button : card.all<Button>())
    button->notes.accessible_name =
        item.name + " · " +
        (button->notes.accessible_name.empty() ? button->text() : button->notes.accessible_name);
}

void ZrvCosmeticStore::add_actions(Control& row, const CatalogItem& item) {
  const std::string& id = item.id;
  small(row, "Preview", "Preview", [this, id] { preview(id); });
  if (owned(id)) {
    const bool on = worn(item);
    small(row, "Equip", on ? "Unequip" : "Equip", asking(id, [this, id, on] { return equip(id, !on); }));
    return;
  }
  const bool online = parts_.wardrobe.cosmetics_online();
  const auto off_unless = [this](Button& button, bool possible) {
    keep_off(button, [this, possible] {
      return message(!possible ? "Buying needs a connection." : requests_.taken() ? "One moment…" : "");
    });
  };
  Button& for_gold = price_button(services_, frame_, row, Currency::gold, item.price_gold,
                                  asking(id, [this, id] { return buy(id); }));
  for_gold.set_name("BuyGold");
  for_gold.track_touch_target({0.0f, SMALL_BUTTON.y});
  off_unless(for_gold, online || mocked());
  if (item.price_cents <= 0) return;
  const std::string cents = std::to_string(item.price_cents % 100);
  const std::string dollars =
      "$" + std::to_string(item.price_cents / 100) + (cents.size() < 2 ? ".0" : ".") + cents;
  Button& for_money = small(row, "BuyUsd", dollars, asking(id, [this, id] { return pay_by_card(id); }));
  for_money.set_text_color(color_of(Money::real));
  for_money.notes.accessible_name = message("{dollars} of real money", {{"dollars", dollars}});
  off_unless(for_money, online);
  Button& for_coins = small(row, "BuyCrypto", "Crypto", asking(id, [this, id] { return choose_coin(id); }));
  off_unless(for_coins, online || mocked());
}

Button& ZrvCosmeticStore::small(Control& row, std::string name, std::string text,
                                ScreenFrame::Action action) {
  Button& button = frame_.button(row, text, std::move(action));
  button.set_name(std::move(name));
  button.set_wrap(Wrap::none);
  button.track_touch_target(SMALL_BUTTON);
  return button;
}

// On low screens the finishes open below the skin that wears them, or follow the list that lacks it.
void ZrvCosmeticStore::mark_previewed() {
  const std::string chosen = "Item_" + preview_id_;
  for (Control* card : list_->controls())
    if (card != style_panel_) card->set_style(card_style(card->name() == chosen));
  auto* row = list_->find<Control>(chosen);
  const bool low = head_->parent() == scrolled_;
  if (low) {
    style_panel_->move_to(*list_);
    if (row) style_panel_->move_to_index(row->index() + 1);
  } else if (style_panel_->parent() != column_) {
    style_panel_->move_to(*column_);
    style_panel_->move_to_index(scroll_->index() + 1);
  }
}

Task<std::string> ZrvCosmeticStore::equip(std::string id, bool on) {
  const CatalogItem& item = *parts_.catalogue.item(id);
  const std::string worn = on ? id : "", looked_at = preview_id_;
  const Outcome done = co_await player_.carry_out(parts_.wardrobe.equip_cosmetic(item.slot, worn));
  if (preview_id_ == looked_at) preview_id_.clear();  // not what he began to look at meanwhile
  changed_id_ = id;
  if (!done.ok) co_return message("Couldn't equip that right now. Try again.");
  co_return on ? message("Equipped {name}.", {{"name", item.name}}) : message("Took it off.");
}

void ZrvCosmeticStore::tell(std::string text) {
  status_->set_text(std::move(text));
  status_->show(!status_->text().empty());
}

// --- The studio

void ZrvCosmeticStore::preview(const std::string& id) {
  const CatalogItem* item = parts_.catalogue.item(id);
  if (!item) return;
  if (id != preview_id_) set_preview_style("", 0);
  preview_id_ = id;
  if (item->kind == "emote")
    tell(message("Kill feed · You ✖ Lefty Marsh · “{text}”", {{"text", item->text}}));
  else if (item->kind == "crew_tag")
    tell(message("Nameplate · [{tag}] You", {{"tag", item->text}}));
  else
    tell(message("Previewing {name}", {{"name", item->name}}));
  mark_previewed();
  render_style();
  rebuild_preview();
  if (style_panel_->parent() == list_ && style_panel_->shown()) scroll_->scroll_to(*style_panel_);
}

EquippedCosmetics ZrvCosmeticStore::preview_cosmetics() const {
  EquippedCosmetics dressed = parts_.wardrobe.cosmetics_view().equipped;
  if (const CatalogItem* item = parts_.catalogue.item(preview_id_)) dressed[item->slot] = item->id;
  return dressed;
}

void ZrvCosmeticStore::rebuild_preview() {
  const EquippedCosmetics dressed = preview_cosmetics();
  const auto chosen = ZrvAvatarFromPhoto::load_saved(services_.user_files);
  const auto look =
      ZrvCosmeticLook::compose(parts_.catalogue, chosen, ZrvCosmetics::identity(dressed), Team::red, 1);
  // One for all guns is shown on the rifle that everybody has.
  const std::string& shown = preview_id_.empty() ? changed_id_ : preview_id_;
  const auto bound = from_text<Model>(ZrvCosmetics::skin_model(shown));
  const Model model = bound.value_or(Model::none) == Model::none ? Model::r_ak : *bound;
  const std::string skin = ZrvCosmetics::effective_skin(dressed, model);
  studio_->show({.hero = category_ == "weapon_skin",
                 .look = look.value_or(ZrvCosmeticLook::default_look(Team::red, 1)),
                 .model = model,
                 .skin = skin,
                 .style = preview_style(skin)});
}

}  // namespace zrv
