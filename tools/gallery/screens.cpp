// The menu screens, as the shell shows them.
#include <filesystem>
#include <initializer_list>
#include <memory>

#include "base/files.h"
#include "client/input/input_router.h"
#include "client/input/volume_keys.h"
#include "client/lobby/online_screens.h"
#include "client/narrator/narrator.h"
#include "client/play/practice_match.h"
#include "client/road/online.h"
#include "client/shell/client_screens.h"
#include "client/shell/menu_ambience.h"
#include "engine/input/input_state.h"
#include "net/session_store.h"
#include "sim/match/match.h"
#include "sim/wire/contracts.h"
#include "tools/gallery/gallery.h"
#include "tools/gallery/menus.h"

namespace zrv {
namespace {

GalleryPage page(const char* name, const char* screen, std::initializer_list<const char*> presses = {}) {
  return {name, [screen, buttons = std::vector<const char*>(presses)](const GallerySet& set) {
            add_menus(set)->navigator.open(screen);
            for (const char* button : buttons) set.ui.find<Button>(button)->activate();
          }};
}

GalleryPage browser_page(const char* name, const char* screen) {
  return {name, [screen](const GallerySet& set) {
            const auto menus = add_menus(set);
            const ScreenKit kit{set.services, menus->frame, menus->navigator, *menus->own.player};
            const auto screens = std::make_shared<BrowserScreens>(
                kit, BrowserScreens::Parts{menus->router, [] {}, [] {}, [] {}});
            set.ui.hear(set.ui.noticed, [screens](WindowNotice) {});
            screens->take_over(menus->navigator);
            menus->navigator.open(screen);
          }};
}

// A match that was paused after a minute, over a street at night.
struct Paused {
  explicit Paused(const GallerySet& set, Mode mode)
      : content(set.services.files), feel(set.services.clock), match(content, {.mode = mode}, feel, 2) {
    while (match.world.active_ticks < 60 * ZrvRules::HZ) match.act({});
  }
  Content content;
  ZrvLocalFeel feel;
  PracticeMatch match;
};

void build_results(const GallerySet& set, Mode mode) {
  const auto menus = add_menus(set);
  Paused over(set, mode);
  over.match.world.result = MatchResult{.winner = Team::red, .red_score = 31, .blue_score = 27, .mode = mode};
  menus->screens->open_practice_results(over.match.match(), over.match.fighter());
}

// Online play that never reaches a backend, so that a page says where the player is.
struct OnlineMenus {
  explicit OnlineMenus(const GallerySet& set)
      : menus(add_menus(set)),
        content(set.services.files),
        contracts(set.services.files),
        online({.loop = menus->loop,
                .contracts = contracts,
                .content = content,
                .files = menus->files,
                .storage = &storage,
                .features = set.services.features,
                .open_browser = {},
                .read_config = [] { return ClientConfig(); },
                .usable_authority = {}}),
        play({menus->loop, contracts, content, set.services.features}, online.flow),
        offers(set.services, {.player = online.flow, .contracts = contracts, .ads = nullptr, .settings = {}}),
        screens({set.services, menus->frame, menus->navigator, online.flow},
                {play, menus->router, content.maps, menus->screens->care().activity,
                 menus->screens->care().safety, offers}) {
    screens.open();
    online.flow.session = Session{.player_id = "one"};
    online.flow.profile = Profile{.player_id = "one", .cosmetic_credits = 1250, .xp = 48200};
  }

  std::shared_ptr<Menus> menus;
  Content content;
  ZrvContracts contracts;
  MemorySessionStorage storage;
  Online online;
  OnlinePlay play;
  Offers offers;
  OnlineScreens screens;
};

GalleryPage online_page(const char* name, OnlineScreen screen, void (*prepare)(ZrvAppCoordinator&)) {
  return {name, [screen, prepare](const GallerySet& set) {
            const auto menus = std::make_shared<OnlineMenus>(set);
            set.ui.hear(set.ui.noticed, [menus](WindowNotice) {});
            menus->online.flow.error_code.clear();
            menus->online.flow.screen = screen;
            prepare(menus->online.flow);
            menus->screens.render_online();
          }};
}

void open_locker(ZrvAppCoordinator& flow) {
  constexpr const char* PLAYER = "11111111-1111-4111-8111-111111111111";
  flow.session = Session{.player_id = PLAYER};
  flow.profile = Profile{.player_id = PLAYER,
                         .cosmetic_credits = 1750,
                         .xp = 820,
                         .unlocks = {"block_regular"},
                         .equipped_cosmetic_id = "block_regular"};
}

void wait_in_queue(ZrvAppCoordinator& flow) {
  flow.allocation = Allocation{.status = AllocationStatus::queued};
}

void find_match(ZrvAppCoordinator& flow) {
  flow.allocation = Allocation{.status = AllocationStatus::ready, .mode = Mode::tdm, .map = "projects"};
}

void fill_room(ZrvAppCoordinator& flow) {
  flow.room = Room{.room_id = "room",
                   .join_code = "ABCDEFGH",
                   .host_player_id = "one",
                   .bot_fill = true,
                   .map = "block",
                   .members = {{.player_id = "one", .ready = true, .connected = true},
                               {.player_id = "two", .team = Team::blue, .connected = true},
                               {.player_id = "three", .team = Team::blue, .ready = true}}};
}

void confirm_result(ZrvAppCoordinator& flow) {
  OnlineResult result{.state = ResultState::confirmed};
  result.match = {.winner = Team::red, .red_score = 312, .blue_score = 274};
  for (int id = 1; id <= 8; ++id) {
    result.match.roster.push_back(
        {.actor_id = id, .team = id % 2 == 0 ? Team::blue : Team::red, .is_bot = id > 4});
    result.nameplates.push_back({.actor_id = id});
  }
  flow.result = result;
}

}  // namespace

GalleryPages screen_pages() {
  return {page("home", "home"),
          page("home_more", "home", {"HomeMoreToggle"}),
          page("controller_intro", "controller_intro"),
          page("pairing_help", "controller_intro", {"Action_Pairing help"}),
          browser_page("browser_home", "home"),
          browser_page("browser_intro", "controller_intro"),
          browser_page("browser_refusal", "store"),
          page("practice_setup", "practice_setup"),
          page("whats_new", "whats_new"),
          page("credits", "credits"),
          page("settings", "settings"),
          page("settings_changed", "settings", {"invert_y"}),
          page("binding", "settings", {"keyboard_jump"}),
          online_page("online_home", OnlineScreen::Home, [](ZrvAppCoordinator&) {}),
          online_page("online_locker", OnlineScreen::Locker, open_locker),
          online_page("online_queue", OnlineScreen::Queue, wait_in_queue),
          online_page("online_connecting", OnlineScreen::Connecting, find_match),
          online_page("online_room", OnlineScreen::Room, fill_room),
          online_page("online_results", OnlineScreen::Results, confirm_result),
          online_page("online_recovery", OnlineScreen::Recovery, [](ZrvAppCoordinator&) {}),
          {"results_turf", [](const GallerySet& set) { build_results(set, Mode::turf); }},
          {"results_tdm", [](const GallerySet& set) { build_results(set, Mode::tdm); }},
          {"results_ffa", [](const GallerySet& set) { build_results(set, Mode::ffa); }}};
}

}  // namespace zrv
