#include "client/shop/cosmetics/locker_view.h"

#include <algorithm>

#include "base/random.h"
#include "client/menu/fitting_grid.h"
#include "client/menu/hold_back.h"
#include "client/menu/ui_theme.h"
#include "engine/ui/ui_root.h"
#include "sim/rules/tag_prices.h"

namespace zrv {
namespace {

constexpr float CARD_WIDTH = 300.0f;

constexpr const ZrvCosmeticLabels::Tag& tag_at(std::size_t tag) {
  return ZrvCosmeticLabels::NAMES[tag];
}

StyleBox card_style(bool worn) {
  return {.fill = worn ? Color{0.16f, 0.14f, 0.09f, 0.92f} : Color{0.07f, 0.08f, 0.1f, 0.88f},
          .border = worn ? Theme::GOLD : Color{1.0f, 1.0f, 1.0f, 0.14f},
          .border_width = worn ? 2.0f : 1.0f,
          .radius = 10.0f,
          .margin = Vec2f(18.0f, 14.0f)};
}

}  // namespace

ZrvLockerView::ZrvLockerView(const ScreenKit& kit, Account& account)
    : MenuScreen(kit), VBox("LockerView"), account_(account), player_scope_(player_.session_player_id()) {}

void ZrvLockerView::on_ready() {
  const TagPrices prices = read_tag_prices(services_.files);
  for (std::size_t tag = 0; tag < TAGS; ++tag) cards_[tag].price = prices[tag];
  build();
  sync_profile();
  for (Signal<>* news : {&player_.changed, &player_.player_changed})
    hear(*news, [this] { call_later([this] { sync_profile(); }); });
}

// --- What stands there

Label& ZrvLockerView::line(Control& box, const char* name, TextTier tier, std::string text) {
  auto& label = box.add<Label>(name, std::move(text), tier);
  label.set_wrap(Wrap::words);
  return label;
}

void ZrvLockerView::build() {
  expand_x();
  balance_ = &line(*this, "ConfirmedBalance", TextTier::body);
  line(*this, "CosmeticDisclosure", TextTier::disclosure,
       "Nameplate tags are cosmetic only. They never change combat or team readability.");
  auto& grid = add<FittingGrid>("Items", CARD_WIDTH, static_cast<int>(TAGS));
  items_ = &grid;
  for (std::size_t tag = 0; tag < TAGS; ++tag) add_card(grid, tag);
  add_review();
  status_ = &line(*this, "OperationStatus", TextTier::body);
}

void ZrvLockerView::add_card(Control& box, std::size_t tag) {
  Card& card = cards_[tag];
  auto& panel = box.add<Panel>("Item_" + std::string(tag_at(tag).id));
  panel.expand_x();
  auto& column = panel.add<VBox>("Column");
  column.set_gap(Look::separation, 12.0f);
  card.title = &line(column, "Name", TextTier::section, message(tag_at(tag).label));
  card.price_text = &line(column, "Price", TextTier::price);
  card.alternative = &line(column, "XpAlternative", TextTier::disclosure);
  card.state = &line(column, "Ownership", TextTier::body);
  card.state->expand_y();
  card.action = &frame_.button(column, "Equip", [this, tag] { choose(tag); });
  card.action->set_name("Action");
}

void ZrvLockerView::add_review() {
  auto& box = add<VBox>("PurchaseReview");
  box.set_gap(Look::separation, 12.0f);
  review_ = &box;
  line(box, "Title", TextTier::section, "Confirm cosmetic purchase");
  review_price_ = &line(box, "Price", TextTier::price);
  review_note_ = &line(box, "Disclosure", TextTier::disclosure);
  cancel_ = &mark_way_back(frame_.button(box, "Cancel", [this] { cancel_confirmation(); }));
  cancel_->set_name("Cancel");
  confirm_ = &frame_.button(
      box, "Confirm purchase",
      [this] {
        if (choice_ && !busy()) tasks_.run(mutate(*choice_, false));
      },
      true);
  confirm_->set_name("Confirm");
}

// --- What the backend has confirmed

const Profile* ZrvLockerView::confirmed_profile() const {
  const bool own = same_player() && is_uuid(player_scope_) && player_.profile &&
                   player_.profile->player_id == player_scope_;
  return own ? &*player_.profile : nullptr;
}

bool ZrvLockerView::valid() const {
  return confirmed_profile() && std::ranges::all_of(cards_, [](const Card& card) { return card.price > 0; });
}

ZrvLockerView::Standing ZrvLockerView::standing(const Profile& profile, std::size_t tag) const {
  const std::string_view id = tag_at(tag).id;
  if (std::ranges::count(profile.unlocks, id))
    return profile.equipped_cosmetic_id == id ? Standing::worn : Standing::owned;
  if (profile.xp >= cards_[tag].price) return Standing::earned;
  return profile.cosmetic_credits >= cards_[tag].price ? Standing::affordable : Standing::locked;
}

// A request whose effect the profile shows has been answered after all.
std::optional<ZrvLockerView::Pending> ZrvLockerView::find_pending(const Profile* profile) const {
  if (!same_player()) return std::nullopt;
  for (const bool equip : {true, false}) {
    const std::string id = account_.pending_cosmetic(equip);
    const bool seen = profile && (equip ? profile->equipped_cosmetic_id == id
                                        : std::ranges::count(profile->unlocks, id) > 0);
    if (!id.empty() && !seen) return Pending{id, equip};
  }
  return std::nullopt;
}

void ZrvLockerView::sync_profile() {
  const Profile* profile = valid() ? confirmed_profile() : nullptr;
  if (!busy()) {
    pending_ = find_pending(profile);
    // A tag that was bought after all needs no review any more.
    if (choice_ && profile && standing(*profile, *choice_) <= Standing::owned) choice_.reset();
  }
  balance_->set_text(profile ? message("Confirmed balance · {credits} cosmetic credits · {xp} XP",
                                       {{"credits", profile->cosmetic_credits}, {"xp", profile->xp}})
                             : message("Confirmed profile unavailable. Refresh before changing cosmetics."));
  for (std::size_t tag = 0; tag < TAGS; ++tag) sync_card(profile, tag);
  items_->show(!choice_);
  review_->show(choice_.has_value());
  if (choice_) sync_review(profile);
}

void ZrvLockerView::sync_card(const Profile* profile, std::size_t tag) {
  Card& card = cards_[tag];
  const bool priced = card.price > 0;
  card.price_text->set_text(priced ? message("{price} cosmetic credits", {{"price", card.price}})
                                   : message("Price unavailable"));
  card.alternative->set_text(
      priced ? message("Automatic unlock at {xp} XP · no credits spent.", {{"xp", card.price}})
             : message("XP unlock unavailable."));

  struct Words {
    std::string_view state, action;
  };
  constexpr std::array<Words, 5> WORDS{{
      {"Equipped", "Equipped"},
      {"Owned", "Equip"},
      {"Earned threshold reached · refresh ownership", "Refresh earned unlock"},
      {"Available for credits", "Buy for {price} cosmetic credits"},
      {"Locked · earn XP or cosmetic credits", "Not enough credits"},
  }};
  const Standing now = profile ? standing(*profile, tag) : Standing::locked;
  Words words = WORDS[static_cast<std::size_t>(now)];
  const bool own_pending = pending_ && pending_->id == tag_at(tag).id;
  if (own_pending)
    words = {"Request pending · ownership is not yet confirmed",
             pending_->equip ? "Retry pending equip" : "Retry pending purchase"};
  else if (pending_)
    words.state = "Another cosmetic request is pending. Resolve it first.";
  const std::string state = message(words.state);
  const std::string action = message(words.action, {{"price", card.price}});
  card.state->set_text(state);
  card.action->set_text(action);
  card.action->tooltip = state;
  card.action->notes.accessible_name =
      message("{action} · {cosmetic}", {{"action", action}, {"cosmetic", message(tag_at(tag).label)}});
  card.action->notes.disabled_reason = busy() ? message("Waiting for current server request.") : state;
  const bool useless = now == Standing::worn || now == Standing::locked || pending_;
  card.action->set_disabled(!profile || busy() || (useless && !own_pending));
  card.title->parent_control()->parent_control()->set_style(card_style(now == Standing::worn));
}

void ZrvLockerView::sync_review(const Profile* profile) {
  const std::int64_t price = cards_[*choice_].price;
  const std::int64_t balance = profile ? profile->cosmetic_credits : 0;
  review_price_->set_text(message("{name} · {price} cosmetic credits",
                                  {{"name", message(tag_at(*choice_).label)}, {"price", price}}));
  review_note_->set_text(
      message("Spend {price} cosmetic credits from a confirmed balance of {balance}. XP can unlock this tag "
              "without spending credits.",
              {{"price", price}, {"balance", balance}}));
  confirm_->set_text(message(running_   ? "Contacting server…"
                             : pending_ ? "Retry purchase request"
                                        : "Confirm purchase"));
  confirm_->set_disabled(busy() || !profile || (!pending_ && balance < price));
  cancel_->set_disabled(busy());
}

// --- What the player does

void ZrvLockerView::choose(std::size_t tag) {
  const Profile* profile = valid() ? confirmed_profile() : nullptr;
  if (busy() || choice_ || !profile) return;
  if (pending_) {
    if (pending_->id != tag_at(tag).id) return;
    return pending_->equip ? tasks_.run(mutate(tag, true)) : open_review(tag);
  }
  switch (standing(*profile, tag)) {
    case Standing::owned:
      return tasks_.run(mutate(tag, true));
    case Standing::earned:
      return refresh();
    case Standing::affordable:
      status_->set_text("");
      return open_review(tag);
    case Standing::worn:
    case Standing::locked:
      return;
  }
}

void ZrvLockerView::open_review(std::size_t tag) {
  choice_ = tag;
  sync_profile();
  cancel_->grab_focus();
  hold_back_presses(frame_.panel());  // a second click on the card is no consent
}

bool ZrvLockerView::cancel_confirmation() {
  if (!choice_ || busy()) return false;
  Button& opener = *cards_[*choice_].action;
  choice_.reset();
  sync_profile();
  opener.grab_focus();
  if (pending_)
    status_->set_text(
        "The request is not confirmed and may still complete. Refresh ownership before another purchase.");
  return true;
}

Task<> ZrvLockerView::mutate(std::size_t tag, bool equip) {
  if (busy()) co_return;
  running_ = true;
  status_->set_text(
      message(equip ? "Equipping…" : "Contacting server. A timed-out request can be retried safely."));
  sync_profile();
  const std::string id(tag_at(tag).id);
  const bool accepted = co_await player_.carry_out(account_.cosmetic(id, equip));
  running_ = false;
  if (!same_player()) co_return;
  if (accepted) choice_.reset();
  sync_profile();
  const std::string name = message(tag_at(tag).label);
  if (accepted)
    status_->set_text(message(equip ? "Equipped {name}" : "Ownership confirmed · {name}", {{"name", name}}));
  else
    status_->set_text(
        message(pending_ ? "Request not confirmed. Retry safely; no local balance or ownership was changed."
                         : "Cosmetic change was not confirmed. Refresh your profile and retry."));
  if (accepted)
    focus_initial();
  else if (choice_)
    cancel_->grab_focus();
}

void ZrvLockerView::refresh() {
  if (!busy()) tasks_.run(reload());
}

Task<> ZrvLockerView::reload() {
  running_ = true;
  status_->set_text("Refreshing confirmed ownership…");
  sync_profile();
  const bool refreshed = co_await player_.carry_out(player_.refresh_profile());
  running_ = false;
  if (!same_player()) co_return;
  sync_profile();
  status_->set_text(!refreshed || !confirmed_profile() ? "Profile refresh failed. You can retry."
                    : pending_ ? "Original request still pending. Retry the same request safely."
                               : "Confirmed ownership refreshed.");
}

void ZrvLockerView::focus_initial(Control* fallback) {
  if (fallback) fallback_ = *fallback;
  if (const Profile* profile = confirmed_profile()) {
    for (std::size_t tag = 0; tag < TAGS; ++tag) {
      if (standing(*profile, tag) > Standing::owned) continue;
      if (cards_[tag].action->grab_focus()) return;
      ZrvUiTheme::focusable_label(*cards_[tag].title);
      if (cards_[tag].title->grab_focus()) return;
    }
  }
  for (const Card& card : cards_)
    if (card.action->grab_focus()) return;
  if (fallback_) fallback_->grab_focus();
}

}  // namespace zrv
