// The whole game of one player, between its window and its loop.
#pragma once

#include <memory>
#include <optional>

#include "base/files.h"
#include "client/device/version.h"
#include "client/hud/match_hud.h"
#include "client/input/input_router.h"
#include "client/input/volume_keys.h"
#include "client/menu/brands.h"
#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"
#include "client/menu/text_scale.h"
#include "client/narrator/narrator.h"
#include "client/play/practice_choice.h"
#include "client/played/local_feel.h"
#include "client/quality/frame_profile.h"
#include "client/quality/visual_assets.h"
#include "client/screens/match_menu.h"
#include "client/services.h"
#include "client/settings/live_presentation.h"
#include "client/shell/client_screens.h"
#include "client/shell/device_care.h"
#include "client/shell/input_routing.h"
#include "client/shell/match_stage.h"
#include "client/shell/menu_ambience.h"
#include "client/shell/online_part.h"
#include "client/shell/performance_log.h"
#include "client/shell/preparation.h"
#include "client/shell/progress_trace.h"
#include "client/shell/web_app.h"
#include "engine/display.h"
#include "engine/resources/assets.h"
#include "engine/sound/sound.h"
#include "engine/text/text_catalog.h"
#include "engine/window/page.h"
#include "sim/content.h"
#include "sim/wire/contracts.h"

namespace zrv {

class PracticeMatch;

class ClientApp {
 public:
  // All of it outlives the game. Shows its title at once. `platform` and `ads` are null where there are none.
  ClientApp(Window& window, MainLoop& loop, const Resources& files, Files user_files,
            const Features& features = build_features(), ZrvPlatform* platform = nullptr,
            ZrvAds* ads = nullptr);
  ~ClientApp();
  ClientApp(const ClientApp&) = delete;
  ClientApp& operator=(const ClientApp&) = delete;

  // Takes a second; the window shows the title meanwhile. False, with the reason in the log, when the game's
  // content is missing.
  bool load();
  // The menus, where players begin.
  void open_first_screen();
  // At once. Players who come from the menus wait until all is at hand.
  void start_practice(const PracticeChoice& choice = {});
  // Lets all practice matches begin alike from now on. Otherwise none begins like the last.
  void repeat_bots(int first_id) { first_bot_ = first_id; }

  Display& display() { return display_; }
  ZrvInputRouter& input() { return input_; }
  DeviceCare& care() { return care_; }
  const Navigator& navigator() const { return navigator_; }
  // Null outside a match.
  PlayedMatch* match() { return stage_.match(); }
  // Null outside a practice match.
  PracticeMatch* practice();

 private:
  void load_presentation();
  void load_screens();
  Task<> read_content();
  Task<> prepare_practice(PracticeChoice choice);
  ZrvMatchHud& show_match(std::unique_ptr<PlayedMatch> match, bool practice);
  void leave_match();
  void shut_down();
  Task<> close_game();
  std::string doing();
  std::string mode_played();
  void end_practice();
  // For a Back that no button on the screen answers.
  void go_back();
  void open_match_menu();
  void close_match_menu();
  void take_notice(WindowNotice notice);

  Window& window_;
  MainLoop& loop_;
  const Resources& files_;
  Files user_files_;
  ZrvPlatform* const platform_;
  ZrvAds* const ads_;
  const Features features_;
  ZrvFrameProfile profile_{loop_, features_};
  Display display_{window_, files_, features_};
  TextScale text_scale_{display_.ui(), platform_, features_};
  const ZrvTextCatalog texts_;
  Sounds sounds_{files_};
  Assets assets_{files_};
  const ZrvVersion version_{files_, features_};
  const BrandCatalogue brands_{files_, features_};
  ZrvPresentationPreferences presentation_{user_files_};
  LivePresentation live_presentation_{display_.sound(), features_};
  const Services services_{.loop = loop_,
                           .clock = loop_.clock(),
                           .files = files_,
                           .user_files = user_files_,
                           .assets = assets_,
                           .sounds = sounds_,
                           .mixer = display_.sound(),
                           .fonts = display_.fonts(),
                           .features = features_,
                           .texts = texts_,
                           .version = version_,
                           .brands = brands_,
                           .profile = profile_,
                           .presentation = live_presentation_,
                           .platform = platform_};
  std::unique_ptr<Content> content_;
  std::unique_ptr<ZrvContracts> contracts_;
  const std::unique_ptr<SessionStorage> session_storage_{
      WebApp::make_session_storage(user_files_, features_)};
  std::unique_ptr<Possessions> own_;  // the player's
  ZrvNarrator& narrator_{display_.scene().add<ZrvNarrator>(services_)};

  const std::unique_ptr<ZrvInputRouter> router_{WebApp::make_input_router(window_, features_)};
  ZrvInputRouter& input_{*router_};
  VolumeKeys volume_keys_;
  ZrvLocalFeel local_feel_{loop_.clock()};
  ZrvPracticeFlow practice_flow_;

  ScreenFrame frame_{display_.ui(), services_};
  MatchStage stage_{services_, display_, frame_, {window_, input_, local_feel_, narrator_}};
  NodeRef<MatchMenu> match_menu_;
  bool arsenal_open_ = false;
  Navigator navigator_;
  ZrvVisualAssets& visual_assets_;
  Preparation preparation_{services_, frame_, navigator_, presentation_, visual_assets_};
  PracticeChoice practice_choice_;  // the last one
  std::optional<int> first_bot_;
  WebApp::PageState page_{page::mark};
  MenuAmbience ambience_{display_.ui(), services_};
  InputRouting& routing_{display_.scene().add<InputRouting>(
      display_.ui(), frame_, input_, loop_.clock(),
      InputRouting::Ways{[this] { open_match_menu(); }, [this] { go_back(); }})};
  DeviceCare care_{services_, display_.ui(), stage_, [this] { shut_down(); }};
  std::unique_ptr<ClientScreens> screens_;
  std::unique_ptr<OnlinePart> online_;  // null in a build without a network
  std::unique_ptr<PerformanceLog> performance_log_;
  std::unique_ptr<ProgressTrace> progress_trace_;
  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
