// Account, store and gear of somebody who has earned a little, with a backend of his own.
#include "backend/backend.h"
#include "backend/http_server.h"
#include "client/player/player.h"
#include "engine/ui/button.h"
#include "engine/ui/text_field.h"
#include "tools/gallery/menus.h"

namespace zrv {
namespace {

class Shop {
 public:
  explicit Shop(const GallerySet& set) : menus(std::make_shared<Menus>(set)) {
    menus->clock.set_unix_seconds(1'800'000'000);
    menus->backend = "http://127.0.0.1:" + std::to_string(server_.port());
  }

  // Runs until nothing is asked any more.
  void settle() {
    constexpr int TURNS = 120, QUIET = 12;
    for (int i = 0, quiet = 0; i < TURNS && quiet < QUIET; ++i) {
      menus->clock.advance_ms(10);
      menus->loop.turn();
      quiet = server_.poll(1) || menus->own.player->busy ? 0 : quiet + 1;
    }
  }

  // Signs somebody in who has a name, some of everything, and a few things already.
  void sign_in() {
    const Task<bool> connecting = menus->own.player->ensure_connected();
    settle();
    const std::string id = menus->own.player->session_player_id();
    Json player = records_.find("player", id);
    player["profile"].update(
        {{"name", "Marlo"}, {"brox_points", 2350}, {"cash", 4120}, {"gold", 75}, {"level", 7}});
    player["profile"]["cosmetics"]["owned"] = {"skin_all_corner_gold", "skin_all_nightbus",
                                               "outfit_night_run", "char_silk", "tag_roof_club"};
    player["profile"]["cosmetics"]["equipped"] = {{"weapon_skin.all", "skin_all_corner_gold"},
                                                  {"outfit", "outfit_night_run"}};
    player["items"] = {"r_m4", "mag_ext_rifle", "armor_light"};
    player["email"] = "marlo@example.com";  // or nobody sells him gold
    records_.save("player", id, player);
    const Task<bool> reading = menus->own.player->refresh_profile();
    settle();
  }

  const std::shared_ptr<Menus> menus;

 private:
  Records records_{":memory:"};
  Backend backend_{records_, menus->clock, menus->content, menus->contracts, {.server_token = "gallery"}};
  HttpServer server_{0, [this](const HttpCall& call) { return backend_.handle(call); }};
};

// "Item_r_m4/Preview" is the button of that name in the card of that name.
void press(const UiRoot& ui, std::string_view way) {
  const std::size_t end = way.find('/');
  const Control* in = end == way.npos ? &ui : ui.find<Control>(way.substr(0, end));
  auto* button = in ? in->find<Button>(end == way.npos ? way : way.substr(end + 1)) : nullptr;
  if (button) button->activate();
}

GalleryPage page(const char* name, const char* screen, bool signed_in,
                 std::vector<const char*> presses = {}) {
  return {name, [=](const GallerySet& set) {
            const auto shop = std::make_shared<Shop>(set);
            set.ui.hear(set.ui.noticed, [shop](WindowNotice) {});
            if (signed_in) shop->sign_in();
            shop->menus->navigator.open(screen);
            shop->settle();
            for (const char* way : presses) {
              press(set.ui, way);
              shop->settle();
            }
          }};
}

}  // namespace

GalleryPages shop_pages() {
  return {
      page("account_guest", "account", false),
      page("account_named", "account", true),
      page("store", "store", true),
      page("store_preview", "store", true, {"Preview_r_scar"}),
      page("store_zinq", "store", true, {"Zinq_gold_550"}),
      page("loadout", "loadout", true),
      page("heroes", "heroes", true),
      page("feedback", "feedback", true),
      page("avatar_creator", "avatar_creator", false),
      page("cosmetics", "cosmetics", true),
      page("cosmetics_skin", "cosmetics", true, {"Item_skin_all_nightbus/Preview", "Finish_metallic"}),
      page("cosmetics_skin_kept", "cosmetics", true, {"Item_skin_all_corner_gold/Preview", "Tab_outfit"}),
      page("cosmetics_crypto", "cosmetics", true, {"Item_skin_all_openlate/BuyCrypto", "Coin_BTC"}),
      page("cosmetics_fits", "cosmetics", true, {"Tab_outfit", "Item_outfit_court_day/Preview"}),
      page("cosmetics_characters", "cosmetics", true, {"Tab_character", "Item_char_block_royalty/Preview"}),
      page("cosmetics_emotes", "cosmetics", false, {"Tab_emote", "Item_emote_rent_due/Preview"})};
}

}  // namespace zrv
