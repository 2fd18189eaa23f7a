#include "client/shop/heroes_screen.h"

#include <algorithm>

#include "client/menu/fitting_grid.h"
#include "client/menu/upkeep.h"
#include "client/player/player.h"
#include "client/shop/gear_preview.h"
#include "client/shop/price_button.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float CARD_WIDTH = 220.0f;
constexpr int COLUMNS = 4;
constexpr float HALF_WIDTH = 240.0f;  // he stands beside the cards where there is room
// All of him is seen without scrolling: above and below are words and the way back.
constexpr float WORDS = 370.0f, LEAST_VIEW = 150.0f, MOST_VIEW = 360.0f;
constexpr const char* FIRST_SHOWN = "ashline";  // to those without a favourite

bool holds(const std::vector<std::string>& ids, const std::string& id) {
  return std::ranges::find(ids, id) != ids.end();
}

bool hero_is_favorite(const Profile::Heroes& own, const std::string& id) {
  return own.selected == id && holds(own.owned, id);
}

}  // namespace

Task<> HeroesScreen::open_heroes(std::string last) {
  const ZrvTextCatalog& texts = services_.texts;
  Box& box = frame_.shell("FAVORITE HERO",
                          parts_.economy.wallet_line() + "\n" +
                              texts.message("Reach 10 kills. Call your favorite for 30 seconds of backup."));
  parts_.economy.end_with_sign_out(box);
  add_way_back("loadout");
  const FlowGuard guard = frame_.guard({.controls = {box}});
  const OutcomeWith<std::vector<HeroOffer>> offers = co_await parts_.account.load_heroes();
  if (!guard.still_valid()) co_return;
  if (!offers.ok) {
    box.add<Label>("Unavailable", parts_.economy.api_error_text(offers.code)).set_wrap(Wrap::words);
    co_return;
  }
  auto& choice = box.add<FittingGrid>("Choice", HALF_WIDTH, 2);
  auto& preview = choice.add<ZrvGearPreview>("HeroPreview", services_, parts_.heroes, parts_.renderer);
  preview.set_least_view(std::clamp(frame_.panel().ui()->safe_area().size.y - WORDS, LEAST_VIEW, MOST_VIEW));
  preview.set_align(Align::fill, Align::start);
  const Profile own = player_.profile.value_or(Profile());
  preview.show_hero(own.heroes.selected.empty() ? FIRST_SHOWN : own.heroes.selected);
  auto& cards = choice.add<FittingGrid>("Heroes", CARD_WIDTH, COLUMNS);
  cards.expand_x();
  for (const HeroOffer& offer : offers.value)
    if (parts_.heroes.available(offer.id)) add_card(cards, offer, preview);
  box.add<Label>("Terms",
                 texts.message("Brox Points unlock heroes permanently. Your account keeps the unlock."),
                 TextTier::metadata)
      .set_wrap(Wrap::words);
  auto& note = box.add<Label>("AccountNote");
  note.set_wrap(Wrap::words);
  note.add<Upkeep>([this, &note] {
    note.set_text(parts_.economy.account_note);
    note.show(!note.text().empty());
  });
  if (!last.empty()) tell_outcome(box, last);
}

// Says at the hero's card how it went: the note at the end of the page is out of sight on most screens.
void HeroesScreen::tell_outcome(Control& page, const std::string& hero) {
  auto* card = page.find<Control>("Hero_" + hero);
  if (!card) return;
  const Control* focused = frame_.panel().ui()->focused();
  const bool moved = focused && focused->name() != "Action_Back";
  for (const char* action : {"Unlock_", "Use_"})
    if (auto* button = card->find<Button>(action + hero); button && !moved) button->grab_focus();
  auto& outcome = card->find<Box>("Box")->add<Label>("Outcome", parts_.economy.account_note);
  outcome.set_wrap(Wrap::words);
  page.above<Scroll>()->scroll_to(outcome);
}

void HeroesScreen::add_card(Control& cards, const HeroOffer& offer, ZrvGearPreview& preview) {
  const ZrvTextCatalog& texts = services_.texts;
  const Profile::Heroes own = player_.profile ? player_.profile->heroes : Profile::Heroes();
  auto& card = cards.add<Panel>("Hero_" + offer.id);
  card.expand_x();
  auto& box = card.add<VBox>("Box");
  const auto show = [&preview, id = offer.id] {
    preview.show_hero(id);
    if (auto* page = preview.above<Scroll>()) page->scroll_to(preview);  // on a phone he is out of sight
  };
  frame_.button(box, offer.name, show).set_name("Show_" + offer.id);
  const bool owned = holds(own.owned, offer.id);
  const char* status = hero_is_favorite(own, offer.id) ? "Favorite equipped"
                       : owned                         ? "Unlocked"
                       : offer.brox_points > 0         ? "Earn with Brox Points"
                                                       : "";
  box.add<Label>("Status", texts.message(status), TextTier::metadata).set_wrap(Wrap::words);
  if (owned) {
    Button& use =
        parts_.economy.action(box, "Use this hero", [this, id = offer.id] { tasks_.run(choose(id)); }, true);
    use.set_name("Use_" + offer.id);
    use.notes.accessible_name = offer.name + " · " + texts.message("Use this hero");
  }
  if (!holds(own.earned, offer.id) && offer.brox_points > 0) add_unlock(box, offer);
}

void HeroesScreen::add_unlock(Control& card, const HeroOffer& offer) {
  const ZrvTextCatalog& texts = services_.texts;
  const std::string pending = parts_.account.pending_hero();
  const std::string price = texts.message("Unlock permanently · {price} BP", {{"price", offer.brox_points}});
  Button& button =
      frame_.button(card, pending == offer.id ? "Retry unlock request" : price, [this, id = offer.id] {
        if (player_.signed_in()) return tasks_.run(unlock(id));
        parts_.economy.account_note = services_.texts.message("Sign in to earn and spend Brox Points.");
        navigator_.open("account");
      });
  button.set_name("Unlock_" + offer.id);
  button.set_text_color(color_of(Money::brox_points));  // a mark would lie below the text
  button.notes.accessible_name = offer.name + " · " + button.text();
  keep_off(button, [this, id = offer.id] {
    const std::string other = parts_.account.pending_hero();
    return other.empty() || other == id
               ? parts_.economy.busy_reason()
               : services_.texts.message("Another hero's unlock has to be settled first.");
  });
}

Task<> HeroesScreen::choose(std::string id) {
  const PressGuard::Turn turn = parts_.economy.begin_request(id);
  if (!turn) co_return;
  const FlowGuard guard = frame_.guard();
  const Outcome chosen = co_await player_.carry_out(parts_.account.choose_hero(id));
  parts_.economy.take_note(chosen, services_.texts.message("Favorite hero saved."));
  if (guard.still_valid()) tasks_.run(open_heroes(id));
}

Task<> HeroesScreen::unlock(std::string id) {
  const PressGuard::Turn turn = parts_.economy.begin_request(id);
  if (!turn) co_return;
  const FlowGuard guard = frame_.guard();
  Outcome unlocked = co_await player_.carry_out(parts_.account.unlock_hero(id));
  if (unlocked.unclear) {
    co_await player_.refresh_profile();
    if (player_.profile && holds(player_.profile->heroes.earned, id)) unlocked = {.ok = true};
  }
  parts_.economy.take_payment_note(unlocked, services_.texts.message("Hero unlocked with Brox Points."));
  if (guard.still_valid()) tasks_.run(open_heroes(id));
}

}  // namespace zrv
