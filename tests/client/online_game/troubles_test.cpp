// Whatever the backend does to a player, he reads a sentence and has a way on.
#include "tests/client/online_game/windows.h"
#include "tools/local/udp_relay.h"

namespace zrv {
namespace {

struct Troubles : Windows {
  Troubles() {
    start(pooled());
    answer = [this](const HttpCall& call) {
      const bool hit = !broken.empty() && call.path.find(broken) != std::string::npos;
      return hit ? spoiled : backend.handle(call);
    };
  }

  void begin_from_room(PlayedGame& game) {
    press(game, "Action_Play online");
    press(game, "Action_Create crew room · bots fill");
    press(game, "Room_red");
    press(game, "Room_start");
    ASSERT_TRUE(until([&] { return game.app.match(); }));
  }

  std::string broken;  // calls whose path has this in it
  HttpAnswer spoiled;
};

TEST_F(Troubles, NeverEndOnADeadScreen) {
  const struct {
    const char* what;
    HttpAnswer answer;
  } faults[] = {{"away", {0, ""}},
                {"broken", {500, "{}"}},
                {"full", {503, R"({"code":"server_unavailable"})"}},
                {"nonsense", {200, R"({"what":["ever"]})"}},
                {"no JSON", {200, "<html>"}}};
  for (const char* step :
       {"/v1/config", "/v1/auth/guest", "/v1/profile", "/v1/queue", "/v1/allocations", "/admission"})
    for (const auto& fault : faults) {
      SCOPED_TRACE(std::string(step) + " " + fault.what);
      broken = step;
      spoiled = fault.answer;
      games.clear();
      PlayedGame& game = open(std::string(step).substr(1) + fault.what);
      press(game, "Action_Play online");
      const auto told = [&] {
        return !text(game, "ScreenDescription").empty() && text(game, "ScreenTitle") != "BOOT";
      };
      if (broken != "/v1/config" && broken != "/v1/auth/guest" && broken != "/v1/profile") {
        ASSERT_TRUE(shows(game, "HOME"));
        press(game, "Action_Find public match");
      }
      EXPECT_TRUE(until(told, 40.0)) << text(game, "ScreenTitle");
      for (int i = 0; i < 2 && text(game, "ScreenTitle") != "RUN THE BLOCK"; ++i) {
        game.window->play(WindowNotice::back);
        run(0.3);
      }
      EXPECT_EQ(text(game, "ScreenTitle"), "RUN THE BLOCK");
    }
}

TEST_F(Troubles, NobodyWaitsForEverForASilentBackend) {
  PlayedGame& game = open("ada");
  silent = true;
  press(game, "Action_Play online");
  ASSERT_TRUE(shows(game, "BOOT"));
  game.window->play(WindowNotice::back);
  ASSERT_TRUE(shows(game, "RUN THE BLOCK", 1.0)) << "the wait can be left";
  press(game, "Action_Play online");
  ASSERT_TRUE(shows(game, "RECOVERY", 30.0));
  EXPECT_EQ(text(game, "ScreenDescription"), "The connection took too long. Retry or play local Practice.");
  EXPECT_TRUE(game.app.display().ui().find<Button>("Action_Practice")->has_focus()) << "he wants to play";
  silent = false;
  press(game, "Action_Retry");
  EXPECT_TRUE(shows(game, "HOME"));
}

TEST_F(Troubles, WhoPractisesInsteadHearsNoMoreOfOnlinePlay) {
  PlayedGame& game = open("ada");
  broken = "/v1/config";
  press(game, "Action_Play online");
  ASSERT_TRUE(shows(game, "RECOVERY"));
  press(game, "Action_Practice");
  for (const WindowNotice notice : {WindowNotice::paused, WindowNotice::resumed}) {
    game.window->play(notice);
    run(0.5);
  }
  EXPECT_EQ(text(game, "ScreenTitle"), "PRACTICE VS BOTS");
}

TEST_F(Troubles, WhoRetriesWithoutALineIsToldThatItWorksOn) {
  PlayedGame& game = open("ada");
  press(game, "Action_Play online");
  press(game, "Action_Find public match");
  ASSERT_TRUE(until([&] { return game.app.match(); }));
  silent = hangs = true;
  ASSERT_TRUE(shows(game, "RECOVERY"));
  run(3.0);
  press(game, "Action_Retry");
  run(1.0);
  EXPECT_EQ(text(game, "ScreenTitle"), "RECOVERY");
  EXPECT_EQ(text(game, "ScreenDescription"), "Connecting to game services…");
  EXPECT_TRUE(game.app.display().ui().focused());
}

TEST_F(Troubles, WhoStillJumpsWhenHisLineBreaksOffComesBackIntoTheMatch) {
  PlayedGame& game = open("ada");
  press(game, "Action_Play online");
  press(game, "Action_Find public match");
  ASSERT_TRUE(until([&] { return game.app.match(); }));
  hangs = true;
  ASSERT_TRUE(shows(game, "RECOVERY"));
  hangs = false;
  for (int i = 0; i < 8; ++i) {
    game.tap(Key::space);
    run(0.2);
  }
  EXPECT_TRUE(until([&] { return game.app.match(); }, 10.0)) << text(game, "ScreenTitle");
}

TEST_F(Troubles, ASecondPressDoesNotCancelTheSearchThatItBegan) {
  PlayedGame& game = open("ada");
  press(game, "Action_Play online");
  ASSERT_TRUE(shows(game, "HOME"));
  game.app.display().ui().find<Control>("Action_Find public match")->grab_focus();
  game.tap(Key::enter);
  ASSERT_TRUE(shows(game, "QUEUE"));
  game.tap(Key::enter);
  run(0.5);
  EXPECT_NE(text(game, "ScreenTitle"), "HOME");
}

TEST_F(Troubles, ResultsThatWereLeftDoNotComeBackWithoutALine) {
  PlayedGame& game = open("ada");
  begin_from_room(game);
  play_to_the_end();
  ASSERT_TRUE(shows(game, "RESULTS"));
  ASSERT_TRUE(until([&] { return !text(game, "Totals").empty(); }));
  press(game, "Action_Main menu");
  broken = "/v1/rooms";
  spoiled = {0, ""};
  press(game, "Action_Play online");
  EXPECT_NE(text(game, "ScreenTitle"), "RESULTS");
  run(1.0);
  broken.clear();
  EXPECT_TRUE(shows(game, "ROOM", 10.0));
}

TEST_F(Troubles, ACancelledConnectionIsNeverHeardOfAgain) {
  PlayedGame& game = open("ada");
  press(game, "Action_Play online");
  press(game, "Action_Find public match");
  ASSERT_TRUE(shows(game, "CONNECTING"));
  hangs = true;
  ASSERT_TRUE(shows(game, "RECOVERY"));
  ASSERT_TRUE(shows(game, "CONNECTING")) << "his seat is kept for half a minute";
  game.window->play(WindowNotice::back);
  ASSERT_TRUE(shows(game, "HOME"));
  frame();
  EXPECT_TRUE(game.app.display().ui().focused()) << "keys and gamepads go on";
  press(game, "Action_Create crew room · bots fill");
  ASSERT_TRUE(shows(game, "ROOM"));
  run(31.0);
  EXPECT_EQ(text(game, "ScreenTitle"), "ROOM");
}

TEST_F(Troubles, APageMayCloseInTheFrameInWhichItsAnswerComes) {
  PlayedGame& game = open("ada");
  const UiRoot& ui = game.app.display().ui();
  for (const auto& [page, buy] : {std::pair("store", "Buy_medkit_gold"), std::pair("cosmetics", "BuyGold")}) {
    SCOPED_TRACE(page);
    game.app.navigator().open(page);
    ASSERT_TRUE(
        until([&, name = buy] { return ui.find<Button>(name) && !ui.find<Button>(name)->disabled(); }));
    run(0.5);
    silent = true;
    press(game, buy);
    silent = false;
    game.tap(Key::escape);
    frame();
    EXPECT_FALSE(ui.find<Button>(buy));
    run(0.5);
  }
}

TEST_F(Troubles, ARoomSaysNothingOfAResultThatHasComeSince) {
  PlayedGame& game = open("ada");
  begin_from_room(game);
  broken = "/results";
  spoiled = {503, "{}"};
  play_to_the_end();
  ASSERT_TRUE(shows(game, "RESULTS"));
  const auto told = [&] {
    return text(game, "ScreenDescription").starts_with("The server is still confirming");
  };
  press(game, "Action_Next match");
  EXPECT_TRUE(until(told, 5.0));
  broken.clear();
  ASSERT_TRUE(until([&] { return !text(game, "Totals").empty(); }));
  press(game, "Action_Next match");
  ASSERT_TRUE(shows(game, "ROOM"));
  run(0.1);
  EXPECT_EQ(text(game, "Room_status").find("still confirming"), std::string::npos)
      << text(game, "Room_status");
}

// As in a tunnel: the game server is out of reach, and the backend, too, when he is `gone`.
struct Tunnel : Troubles {
  Tunnel() {
    answer = [this](const HttpCall& call) {
      if (gone && !call.path.starts_with("/internal")) return HttpAnswer{0, ""};
      HttpAnswer told = backend.handle(call);
      std::optional<Json> place = parse_json(told.body);
      if (!place || !field(*place, "endpoint").is_object()) return told;
      (*place)["endpoint"]["port"] = relay.port();
      told.body = to_text(*place);
      return told;
    };
  }

  bool play(PlayedGame& game, bool free_for_all = false) {
    press(game, "Action_Play online");
    if (free_for_all) press(game, "Action_Mode");  // the next one after a turf war
    press(game, "Action_Find public match");
    return until([&] { return plays(game) && server->world().phase == Phase::active; });
  }
  static bool plays(PlayedGame& game) { return game.app.match() && game.app.match()->fighter(); }

  bool gone = false;
  UdpRelay relay{server->port(), clock, 7};
  Connection passing = loop.frame.connect([this](double) { relay.poll(); });
};

TEST_F(Tunnel, WhoWasWithoutALineComesBackByHimself) {
  PlayedGame& game = open("ada");
  ASSERT_TRUE(play(game));
  gone = true;
  relay.conditions.loss = 1.0;
  run(20.0);
  EXPECT_EQ(text(game, "ScreenTitle"), "RECOVERY");
  gone = false;
  relay.conditions.loss = 0.0;
  EXPECT_TRUE(until([&] { return plays(game); }, 5.0));
}

TEST_F(Tunnel, WhoIsRefusedForAMomentStillComesBack) {
  PlayedGame& game = open("ada");
  ASSERT_TRUE(play(game));
  bool refused = true;
  answer = [&refused, usual = answer](const HttpCall& call) {
    return refused && call.path.ends_with("/admission") ? HttpAnswer{503, "{}"} : usual(call);
  };
  relay.conditions.loss = 1.0;
  run(14.0);
  refused = false;
  relay.conditions.loss = 0.0;
  EXPECT_TRUE(until([&] { return plays(game); }, 20.0)) << text(game, "ScreenTitle");
}

// And his seat, which runs out meanwhile, is no news to him.
TEST_F(Tunnel, WhoMissedTheEndStaysWithTheResults) {
  PlayedGame& game = open("ada");
  ASSERT_TRUE(play(game, true));
  relay.conditions.loss = 1.0;
  play_to_the_end();
  ASSERT_TRUE(shows(game, "RESULTS"));
  EXPECT_TRUE(text(game, "Summary").starts_with("Free For All")) << text(game, "Summary");
  run(40.0);
  EXPECT_EQ(text(game, "ScreenTitle"), "RESULTS");
}

TEST_F(Tunnel, WhoSleptThroughTheEndFindsTheResults) {
  PlayedGame& game = open("ada");
  ASSERT_TRUE(play(game));
  game.window->play(WindowNotice::paused);
  play_to_the_end();
  run(60.0);
  game.window->play(WindowNotice::resumed);
  EXPECT_TRUE(shows(game, "RESULTS", 5.0));
}

TEST_F(Troubles, OnlyWhoeverHasAnotherVersionIsToldToUpdate) {
  const struct {
    const char* part;  // of the place where the match is
    std::string value;
    const char* advice;
  } faults[] = {{"content_hash", std::string(64, '0'), "Update the game"},
                {"hostname", "zorvane.invalid", "Retry in a minute"}};
  for (const auto& fault : faults) {
    SCOPED_TRACE(fault.part);
    answer = [&](const HttpCall& call) {
      HttpAnswer told = backend.handle(call);
      std::optional<Json> place = parse_json(told.body);
      if (!place || !place->contains("endpoint") || !(*place)["endpoint"].is_object()) return told;
      (*place)["endpoint"][fault.part] = fault.value;
      told.body = to_text(*place);
      return told;
    };
    PlayedGame& game = open(fault.part);
    press(game, "Action_Play online");
    press(game, "Action_Find public match");
    ASSERT_TRUE(shows(game, "RECOVERY"));
    EXPECT_NE(text(game, "ScreenDescription").find(fault.advice), std::string::npos)
        << text(game, "ScreenDescription");
  }
}

TEST_F(Troubles, AFullSideOfARoomIsOffAndSaysWhy) {
  PlayedGame& game = open("ada");
  press(game, "Action_Play online");
  press(game, "Action_Create crew room · bots fill");
  ASSERT_TRUE(shows(game, "ROOM"));
  const auto stand = [&](const char* side) { return game.app.display().ui().find<Button>(side); };
  EXPECT_FALSE(stand("Room_blue")->disabled());
  const auto [id, room] = records.all("room").front();
  for (int i = 0; i < 7; ++i) player().post("/v1/rooms/join", {{"join_code", room["join_code"]}});
  ASSERT_TRUE(until([&] { return stand("Room_blue")->disabled(); }, 5.0));
  EXPECT_EQ(stand("Room_blue")->notes.disabled_reason, "This side is full.");
  EXPECT_FALSE(stand("Room_red")->disabled()) << "his own";
}

}  // namespace
}  // namespace zrv
