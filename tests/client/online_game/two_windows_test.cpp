// Two people, each at a window of his own, with nothing but mouse and keys.
#include <gmock/gmock.h>

#include <set>

#include "base/log.h"
#include "client/hud/banner.h"
#include "engine/sound/player.h"
#include "engine/ui/text_field.h"
#include "tests/client/online_game/windows.h"

namespace zrv {
namespace {

struct TwoWindows : Windows {
  TwoWindows() { start(pooled()); }

  void open_room() {
    press(ada, "Action_Play online");
    press(ada, "Action_Create crew room · bots fill");
    ASSERT_TRUE(shows(ada, "ROOM"));
    press(ben, "Action_Play online");
  }
  void join(PlayedGame& guest) {
    const std::string summary = text(ada, "Summary");
    press(guest, "Action_Join with code");
    guest.window->play({.kind = InputEvent::Kind::text, .text = summary.substr(summary.find(": ") + 2, 8)});
    frame();
    press(guest, "Action_Join friend room");
    ASSERT_TRUE(shows(guest, "ROOM"));
  }
  // In a room, and from there into a match.
  void meet() {
    open_room();
    join(ben);
    if (HasFatalFailure()) return;
    press(ben, "Room_blue");
    press(ada, "Room_red");
    press(ada, "Room_start");
    for (PlayedGame* game : {&ada, &ben}) {
      ASSERT_TRUE(until([&] { return game->app.match(); }));
      ASSERT_TRUE(game->app.match()->fighter()) << "from the first frame on";
    }
  }

  PlayedGame& ada = open("ada");
  PlayedGame& ben = open("ben");
};

TEST_F(TwoWindows, MeetInARoomAndPlayToTheResult) {
  const std::string tag = "[Block Regular]";
  const auto reads = [](PlayedGame& game, const std::string& words) {
    const auto labels = game.app.display().ui().all<Label>();
    return std::ranges::any_of(
        labels, [&](const Label* one) { return one->text().find(words) != std::string::npos; });
  };
  const auto banner = [](PlayedGame& game) {
    const auto* found = game.app.display().ui().find<ZrvHudWidgets::Banner>("Banner");
    return found ? found->text() : "";
  };
  press(ada, "Action_Play online");
  press(ada, "Action_Locker");
  press(ada, "Action");
  ASSERT_TRUE(until([&] { return text(ada, "OperationStatus") == "Equipped Block Regular"; }));
  press(ada, "Action_Back");
  press(ada, "Action_Back");
  meet();
  if (HasFatalFailure()) return;
  ben.key(Key::escape);
  EXPECT_TRUE(until([&] { return reads(ben, "RED · " + tag); }, 5.0)) << "others see her tag";
  press(ben, "Action_Resume");
  EXPECT_EQ(ada.app.match()->fighter()->team, Team::red);
  EXPECT_EQ(ben.app.match()->fighter()->team, Team::blue);
  EXPECT_TRUE(ada.window->pointer_captured());

  ben.mouse(MouseButton::left);
  const auto voices = [&] { return ada.app.display().scene().find("CombatAudio")->all<SoundPlayer3D>(); };
  EXPECT_TRUE(until([&] { return !voices().empty(); }, 20.0)) << "others are heard and seen to shoot";

  server->world().red_score = 1;  // in the last moment
  play_to_the_end();
  EXPECT_TRUE(ada.app.match()) << "a last look";
  EXPECT_TRUE(until([&] { return banner(ada) == "BLOCK SECURED"; }, 3.0)) << banner(ada);
  for (const auto& actor : ada.app.match()->match().actors)
    EXPECT_EQ(ada.app.match()->whereabouts().of(*actor).velocity, Vec3(0.0)) << "runs on the spot";
  ASSERT_TRUE(shows(ada, "RESULTS"));
  ASSERT_TRUE(shows(ben, "RESULTS"));
  EXPECT_FALSE(ada.window->pointer_captured());
  ASSERT_TRUE(until([&] { return !text(ada, "Totals").empty() && !text(ben, "Totals").empty(); }));
  EXPECT_EQ(text(ada, "Summary"), text(ben, "Summary"));
  EXPECT_EQ(text(ben, "Nameplate"), "RED · Player 1 · " + tag);
  press(ada, "Action_Next match");
  EXPECT_TRUE(shows(ada, "ROOM"));
  ben.tap(Key::escape);
  EXPECT_TRUE(shows(ben, "ROOM"));
  EXPECT_TRUE(reads(ada, "RED · Player 1 · You · " + tag));
}

TEST_F(TwoWindows, NobodyRunsOnTheSpotWhileTheLineIsCut) {
  meet();
  if (HasFatalFailure()) return;
  ASSERT_TRUE(until([&] { return server->world().phase == Phase::active; }));
  ada.key('W');
  run(0.5);
  const PlayedMatch& match = *ada.app.match();
  const auto speed = [&](const ZrvActor& actor) {
    return glm::length(match.whereabouts().of(actor).velocity);
  };
  ASSERT_GT(speed(*match.fighter()), 1.0);
  hangs = true;
  run(2.0);
  for (const auto& actor : match.match().actors) EXPECT_EQ(speed(*actor), 0.0) << actor->shown_name();
  hangs = false;
  EXPECT_TRUE(until([&] { return speed(*match.fighter()) > 1.0; }, 5.0)) << "and on he goes";
}

TEST_F(TwoWindows, MayLeaveARoomAndComeBack) {
  open_room();
  for (int time = 0; time < 2 && !HasFatalFailure(); ++time) {
    join(ben);
    EXPECT_TRUE(ben.app.display().ui().find<Button>("Room_blue")->has_focus()) << "the side that he is on";
    press(ben, "Room_leave");
    press(ben, "Action_Confirm leave room");
    ASSERT_TRUE(shows(ben, "HOME"));
  }
  press(ben, "Action_Back");
  ben.app.navigator().open("settings");
  EXPECT_TRUE(ben.app.display().ui().find<Button>("Action_Block RED · Player 1")) << "he has just met her";
}

TEST_F(TwoWindows, NoQuestionFromTheRoomLiesOverTheMatch) {
  open_room();
  join(ben);
  if (HasFatalFailure()) return;
  UiRoot& ui = ben.app.display().ui();
  const std::string block = ui.find("Room_safety")->all<Button>().front()->name();
  press(ben, "Room_blue");
  press(ben, block);
  ASSERT_TRUE(until([&] { return ui.modal_control(); }));
  press(ada, "Room_red");
  run(3.0);  // the button is another one now
  ben.tap(Key::escape);
  frame();
  ASSERT_TRUE(ui.focused()) << "keys and gamepads go on";
  EXPECT_EQ(ui.focused()->name(), "Room_leave") << "another press changes nothing";
  press(ben, block);
  ASSERT_TRUE(until([&] { return ui.modal_control(); }));
  press(ada, "Room_start");
  ASSERT_TRUE(until([&] { return ben.app.match(); }));
  EXPECT_FALSE(ui.modal_control());
}

TEST_F(TwoWindows, AndSixMoreNeedOnePressEachAtTheSameTime) {
  open_room();
  join(ben);
  for (int i = 3; i <= 8; ++i) {
    PlayedGame& next = open("friend" + std::to_string(i));
    press(next, "Action_Play online");
    join(next);
  }
  const auto all_press = [&](const char* name) {
    silent = true;  // all calls are there before the first is answered
    for (const auto& game : games) press(*game, name);
    silent = false;
  };
  all_press("Room_leave");
  all_press("Action_Confirm leave room");
  for (const auto& game : games) EXPECT_TRUE(shows(*game, "HOME", 5.0));
}

TEST_F(TwoWindows, HostsPressOnceWhateverTheirFriendsDo) {
  open_room();
  join(ben);
  press(ada, "Room_red");
  const auto press_both = [&](const char* name) {
    run(2.5);
    press(ben, "Room_blue");
    run(0.1);
    press(ada, name);  // before she hears of it
  };
  press_both("Room_bot_skill");
  const auto* skill = ada.app.display().ui().find<Button>("Room_bot_skill");
  EXPECT_TRUE(until([&] { return skill->text() == "Bot skill · Hard"; }, 5.0));
  press_both("Room_start");
  EXPECT_TRUE(until([&] { return ada.app.match(); }, 20.0));
}

TEST_F(TwoWindows, ShowDevelopersWhereTheTimeGoes) {
  meet();
  if (HasFatalFailure()) return;
  run(6.0);
  std::set<std::string> stages, systems;
  for (const std::string& told : log.diagnostics()) {
    const Json record = *parse_json(told);
    stages.insert(read_text(field(record, "zrv_stage")).value_or(""));
    for (const auto& system : field(record, "sys").items()) systems.insert(system.key());
  }
  for (const char* stage : {"client_progress", "snapshot_actor_setup"})
    EXPECT_TRUE(stages.contains(stage)) << stage;
  EXPECT_THAT(systems,
              testing::ElementsAre("ambient", "app_physics", "call_ins", "characters", "combat_view",
                                   "command", "cover_run", "director", "explosives", "first_person", "heroes",
                                   "hud_bind", "local_view", "narrator", "net_poll", "phys_callbacks",
                                   "predict", "reconcile", "remote_interp", "snapshot_apply", "zones"));
}

TEST_F(TwoWindows, ReportAndBlockEachOther) {
  meet();
  if (HasFatalFailure()) return;
  const auto confirm = [&](const std::string& button, const char* status) {
    press(ada, button);
    press(ada, "Confirm");
    const Label& said = *ada.app.display().ui().find<Control>("SafetyShield")->find<Label>("Status");
    EXPECT_TRUE(until([&] { return said.text() == status; })) << said.text();
    press(ada, "Cancel");
  };
  const auto named = [&](const char* begin) {
    const auto buttons = ada.app.display().ui().all<Button>();
    const auto found = std::ranges::find_if(
        buttons, [&](const Button* button) { return button->text().starts_with(begin); });
    return found == buttons.end() ? std::string(begin) : (*found)->name();
  };
  const auto here = [&] {
    return std::ranges::count(ada.app.match()->match().actors, false,
                              [](const auto& one) { return one->is_bot; });
  };
  ASSERT_TRUE(until([&] { return here() == 2; }));
  ada.key(Key::escape);
  ASSERT_TRUE(until([&] { return ada.app.display().ui().find<Button>("Action_Leave match"); }));
  for (const int kills : {77, 78}) {
    server->world().actors.front()->kills = kills;
    const auto counted = [&] {
      const auto labels = ada.app.display().ui().all<Label>();
      return std::ranges::any_of(labels,
                                 [&](const Label* one) { return one->text() == std::to_string(kills); });
    };
    EXPECT_TRUE(until(counted, 3.0)) << "the match goes on, and so does its table";
  }
  confirm(named("Report "), "Report received. Thank you.");
  confirm(named("Block "), "Block saved for private hostrooms.");
  EXPECT_EQ(records.all("report").size(), 1u);
  EXPECT_EQ(records.all("block").size(), 1u);
}

// Four ways to lose a match, each leading back into the same seat.
TEST_F(TwoWindows, ComeBackIntoTheirSeats) {
  meet();
  if (HasFatalFailure()) return;
  const int seat = ada.app.match()->fighter()->actor_id;
  const auto back = [&] {
    return ada.app.match() && ada.app.match()->fighter() && ada.app.match()->fighter()->actor_id == seat;
  };

  ada.window->play(WindowNotice::focus_lost);
  run(1.0);
  EXPECT_TRUE(back()) << "who looks at another window goes on playing";
  ada.window->play(WindowNotice::focus_gained);

  hangs = true;
  run(2.0);
  EXPECT_EQ(text(ada, "Caption"), "Connection interrupted …");
  ASSERT_TRUE(shows(ada, "RECOVERY"));
  EXPECT_TRUE(text(ada, "ScreenDescription").starts_with("The connection to the match was lost."));
  hangs = false;
  EXPECT_TRUE(until(back, 20.0)) << "nothing came for long";

  ada.window->play(WindowNotice::paused);
  ASSERT_TRUE(shows(ada, "RECOVERY"));
  ada.window->play(WindowNotice::resumed);
  EXPECT_TRUE(until(back, 20.0)) << "the program slept";

  std::erase_if(games, [&](const auto& game) { return game.get() == &ada; });
  PlayedGame& again = open("ada");
  press(again, "Action_Play online");
  press(again, "Action_Resume match");
  ASSERT_TRUE(until([&] { return again.app.match() && again.app.match()->fighter(); }, 20.0))
      << "it was killed";
  EXPECT_EQ(again.app.match()->fighter()->actor_id, seat);
}

TEST_F(TwoWindows, WhoComesBackHearsNoOldCalls) {
  meet();
  if (HasFatalFailure()) return;
  ASSERT_TRUE(until([&] { return server->world().phase == Phase::active; }));
  int heard = 0;
  auto& announcer = *ada.app.display().scene().find<ZrvNarrator>("Narrator");
  const Connection lines = announcer.line_started.connect([&](const std::string& id, const std::string&) {
    heard += id.starts_with("voice_driver_roll") || id.starts_with("voice_snitch");
  });
  for (const CallIn kind : {CallIn::driveby, CallIn::snitch}) {
    ZrvActor& caller = *server->world().get_actor(ada.app.match()->fighter()->actor_id);
    caller.streak = ZrvRules::call_in_threshold(kind);
    caller.phone_until = 0;
    ASSERT_TRUE(server->world().call_in(caller, kind));
  }
  ASSERT_TRUE(until([&] { return heard == 2; }, 10.0));
  hangs = true;
  ASSERT_TRUE(shows(ada, "RECOVERY"));
  hangs = false;
  ASSERT_TRUE(until([&] { return ada.app.match() && ada.app.match()->fighter(); }, 20.0));
  run(3.0);
  EXPECT_FALSE(ada.app.match()->match().drivebys.empty());
  EXPECT_EQ(heard, 2);
}

TEST_F(TwoWindows, OfTheSamePlayerDoNotTakeHisSeatFromEachOther) {
  meet();
  if (HasFatalFailure()) return;
  PlayedGame& newest = open("ada");
  press(newest, "Action_Play online");
  press(newest, "Action_Resume match");
  ASSERT_TRUE(until([&] { return newest.app.match() && newest.app.match()->fighter(); }));
  ASSERT_TRUE(shows(ada, "HOME", 5.0));
  EXPECT_EQ(text(ada, "ScreenDescription"),
            "You went on with this match in another window or on another device.");
  run(35.0);
  EXPECT_TRUE(newest.app.match());
  EXPECT_EQ(text(ada, "ScreenTitle"), "HOME");
}

TEST_F(TwoWindows, WhoDeletesHisAccountIsSignedOut) {
  press(ada, "Action_Play online");
  ASSERT_TRUE(shows(ada, "HOME"));
  press(ada, "Action_Back");
  ada.app.navigator().open("settings");
  press(ada, "Action_Delete guest account");
  press(ada, "Action_Confirm permanent deletion");
  EXPECT_TRUE(
      until([&] { return text(ada, "ScreenDescription").starts_with("Deletion request confirmed"); }));
  press(ada, "Action_Cancel");
  run(0.1);
  EXPECT_TRUE(ada.app.display().ui().find<Button>("Action_Delete guest account")->disabled());
}

// It was deleted in another window.
TEST_F(TwoWindows, WhoseAccountIsGoneReadsSoOnEveryPage) {
  const auto delete_it = [&] {
    for (const char* kind : {"access", "refresh", "player"})
      for (const auto& [id, record] : records.all(kind)) records.remove(kind, id);
  };
  const struct {
    const char *page, *press;
  } rows[] = {{"store", nullptr},
              {"account", nullptr},
              {"loadout", nullptr},
              {"heroes", nullptr},
              {"cosmetics", nullptr},
              {"store", "Buy_medkit_gold"},
              {"loadout", "Action_Save loadout"},
              {"feedback", "Action_My feedback"},
              {"delete_account", "Action_Confirm permanent deletion"}};
  ada.app.navigator().open("account");
  for (const auto& row : rows) {
    SCOPED_TRACE(row.page);
    ASSERT_TRUE(until([&] { return ada.app.display().ui().find<Control>("AccountEmail"); }, 5.0));
    run(0.5);
    if (!row.press) delete_it();
    ada.app.navigator().open(row.page);
    run(1.0);
    if (row.press) delete_it(), press(ada, row.press);
    ASSERT_TRUE(shows(ada, "SIGNED OUT", 5.0));
    press(ada, "Action_Go on");
  }
  press(ada, "Action_Back");
  press(ada, "Action_Play online");
  press(ada, "Action_Locker");
  delete_it();
  press(ada, "Action_Refresh confirmed ownership");
  ASSERT_TRUE(shows(ada, "RECOVERY", 5.0));
  EXPECT_TRUE(text(ada, "ScreenDescription").starts_with("You are signed out"));
  press(ada, "Action_Retry");
  EXPECT_TRUE(shows(ada, "HOME", 5.0));
}

TEST_F(TwoWindows, NobodyTakesAnAccountForTheGuestOfTheDevice) {
  press(ada, "Action_Play online");
  ASSERT_TRUE(shows(ada, "HOME"));
  auto [id, player] = records.all("player").front();
  player["profile"]["name"] = "Ada";
  records.save("player", id, player);
  press(ada, "Action_Refresh confirmed progression");
  run(0.5);
  press(ada, "Action_Back");
  ada.app.navigator().open("settings");
  press(ada, "Action_Delete account");
  ASSERT_TRUE(shows(ada, "DELETE ACCOUNT", 1.0));
  EXPECT_TRUE(
      text(ada, "ScreenDescription").starts_with("Signed in as Ada\nThis permanently removes this account"))
      << text(ada, "ScreenDescription");
}

}  // namespace
}  // namespace zrv
