// The screens around a player's gear, with a backend whose answers the test may spoil.
#pragma once

#include "client/shop/account_screen.h"
#include "client/shop/cosmetics/dressing_room.h"
#include "client/shop/heroes_screen.h"
#include "client/shop/loadout_screen.h"
#include "client/shop/store_screen.h"
#include "engine/ui/label.h"
#include "engine/ui/text_field.h"
#include "tests/client/player/online_fixture.h"
#include "tests/client/services.h"

namespace zrv {

struct ShopTest : OnlineTest {
  ShopTest() {
    frame.follow_player([this] { return player->player->session_player_id(); });
    navigator.set("home", [this] { frame.shell("HOME"); });
    navigator.set("account", [this] { account.open(); });
    navigator.set("store", [this] { store.open(); });
    navigator.set("loadout", [this] { loadout.open(); });
    navigator.set("heroes", [this] { heroes.open(); });
    navigator.set("cosmetics", [this] { dressing_room.open_cosmetics("home"); });
    navigator.set("avatar_creator", [this] { dressing_room.open_avatar_creator(); });
  }

  Caller self() { return {backend, player->api.access_token(), player->player->session_player_id()}; }
  void settle() {
    for (int i = 0; i < 60; ++i) {
      turn();
      screen.frame();
    }
  }
  void open(const char* name) {
    navigator.open(name);
    settle();
  }
  Button& button(const std::string& name) {
    auto* found = screen.ui.find<Button>(name);
    EXPECT_TRUE(found) << name;
    static auto* missing = new Button;  // outlives whoever looks for it
    return found ? *found : *missing;
  }
  // Somebody's next wish: the second click of a pair comes sooner.
  void press(const std::string& name) {
    services.clock.advance_ms(500);
    EXPECT_TRUE(button(name).activate()) << name;
    settle();
  }
  void type(const char* field, std::string_view text) { screen.ui.find<TextField>(field)->set_text(text); }
  std::string text(const char* label) {
    const auto* found = screen.ui.find<Label>(label);
    return found ? found->text() : "";
  }
  std::string title() { return text("ScreenTitle"); }
  bool says(std::string_view words) { return text("ScreenDescription").find(words) != std::string::npos; }

  Device device;
  std::unique_ptr<Online> player = start(device);
  TestServices services;
  Screen screen{{1280, 720}};
  const Services around = services.with(services.loop, device.files);
  ScreenFrame frame{screen.ui, around};
  Navigator navigator;
  const ScreenKit kit{around, frame, navigator, *player->player};
  Economy economy{kit};
  ZinqOrders orders{*player->player, player->store, clock};
  AccountScreen account{kit, economy, player->account};
  StoreScreen store{kit, {economy, player->store, orders, content().heroes}};
  LoadoutScreen loadout{kit, {economy, player->store, player->account, content().heroes}};
  HeroesScreen heroes{kit, {economy, player->account, content().heroes}};
  DressingRoom dressing_room{kit, {economy, *player, content().cosmetics}};
};

}  // namespace zrv
