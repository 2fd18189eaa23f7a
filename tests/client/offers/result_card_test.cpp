/*
 * Plays simulated matches through a backend held in the test, projects the answers into a
 * ResultProjection and draws such projections as PNG cards. The first fixture goes from the queue
 * to the projection: the simulation's record is posted as a match server would, read back as the
 * player, and projected either whole or spoiled. The second fixture needs no backend and starts
 * from a fixed projection to check the card's words, its pixels and the PNG check.
 */
#include "client/offers/result_card_renderer.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/json.h"
#include "base/main_loop.h"
#include "base/text.h"
#include "client/offers/png_file.h"
#include "client/player/play_records.h"
#include "engine/resources/image.h"
#include "engine/text/fonts.h"
#include "engine/text/text_catalog.h"
#include "project_paths.h"
#include "sim/wire/result.h"
#include "tests/backend/local_backend.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

constexpr const char* TAG = "city_legend";

struct ResultCards : testing::Test, LocalBackend {
  // A player's match against bots, from the queue to what the backend answers when he asks for the result.
  OnlineResult play(Mode mode, int red, int blue, bool in_time) {
    const Caller human = player();
    own_id = human.id;
    Json row = records.find("player", own_id);
    row["profile"]["equipped_cosmetic_id"] = TAG;
    records.save("player", own_id, row);
    human.post("/v1/queue",
               {{"region", "local"}, {"input_type", "Touch"}, {"mode", text(mode)}, {"map", "block"}});
    register_server(own_id);
    clock.advance_ms(SEARCH_MS);
    const Caller server = caller(SERVER_TOKEN);
    const Answer assignment = server.get("/internal/servers/" + own_id + "/assignment");
    const std::string id = assignment["match_id"];

    TestMatch played(mode);
    const Json& seat = assignment["roster"][0];
    // The backend has already chosen the team and the actor id, so the simulation takes both from
    // the seat. The bots are numbered from 2 on, which must not meet the human's id.
    played.match.spawn(own_id, *from_text<Team>(seat["team"].get<std::string>()), false, seat["actor_id"]);
    played.match.next_actor_id = 2;
    played.match.fill_bots();
    played.match.red_score = red;
    played.match.blue_score = blue;
    // With in_time the whole duration has been played, so the match ends by the clock. Otherwise
    // only a third has passed and the score alone has to end it, as with 12 to 40 in tdm.
    played.match.active_ticks = ZrvModes::duration_ticks(mode) / (in_time ? 1 : 3);
    // The end is noticed in a step; result.value() below needs the result that this one leaves
    // behind.
    played.step();
    Json told = result_record(played.match.result.value());
    told["match_id"] = id;
    told["content_hash"] = contracts().build_identity_hash();
    EXPECT_EQ(server.post("/internal/matches/" + id + "/results", told).status, 200);
    OnlineResult result = read_result(human.get("/v1/matches/" + id + "/result").body);
    result.match.mode = mode;
    return result;
  }

  std::string own_id;
};

TEST_F(ResultCards, RealMatchesOfEveryModeHaveOneOrAReasonWhyNot) {
  const struct {
    const char* name;
    Mode mode;
    int red, blue;
    bool in_time;
    std::string_view reason;
  } cases[] = {
      {"turf, corners held", Mode::turf, 201, 77, false, ""},
      {"turf, time over", Mode::turf, 120, 150, true, ""},
      {"turf, nobody ahead", Mode::turf, 150, 150, true, ""},
      {"tdm, forty down", Mode::tdm, 12, 40, false, ""},
      {"tdm, time over", Mode::tdm, 30, 12, true, ""},
      {"everybody for himself", Mode::ffa, 0, 0, true, "mode_without_teams"},
  };
  for (const auto& c : cases) {
    const OnlineResult result = play(c.mode, c.red, c.blue, c.in_time);
    // The id is handed over in upper case, so the projection has to find the player whatever the
    // case of the letters.
    const auto card = ZrvConfirmedResultProjection::project(result, upper_case(own_id));
    EXPECT_EQ(card.code(), c.reason) << c.name;
    if (!card) continue;
    EXPECT_EQ(card->winner, ZrvModes::leader(c.red, c.blue)) << c.name;
    EXPECT_EQ(card->human_count, 1) << c.name;
    EXPECT_EQ(card->bot_count, 7) << c.name;
    EXPECT_EQ(card->nameplate_tag, TAG) << c.name;
    EXPECT_FALSE(card->xp) << c.name;
  }
}

TEST_F(ResultCards, WhatMakesNoSenseIsNotShared) {
  const OnlineResult sound = play(Mode::turf, 200, 10, false);
  // Each row spoils a sound result of 200 to 10 that ended before the time was over. For turf this
  // leaves a narrow range: 200 passes here and 201 in the test above, but 203 is refused, and so
  // is 199, with which the match would not have ended yet.
  const struct {
    const char* name;
    std::function<void(OnlineResult&)> spoil;
    std::string_view reason;
  } cases[] = {
      {"pending", [](auto& r) { r.state = ResultState::pending; }, "not_confirmed"},
      {"score", [](auto& r) { r.match.red_score = 203; }, "bad_result"},
      {"too early", [](auto& r) { r.match.red_score = 199; }, "bad_result"},
      {"time", [](auto& r) { r.match.reason = EndReason::timeout, r.match.duration_seconds = 299; },
       "bad_result"},
      {"winner", [](auto& r) { r.match.winner = Team::blue; }, "bad_result"},
      {"nobody", [](auto& r) { r.match.roster.clear(); }, "bad_roster"},
      {"twice", [](auto& r) { r.match.roster[1].actor_id = r.match.roster[0].actor_id; }, "bad_roster"},
      {"five",
       [](auto& r) {
         for (auto& m : r.match.roster) m.team = Team::red;
       },
       "bad_roster"},
      {"a bot's account", [](auto& r) { r.match.roster.back().player_id = make_uuid(); }, "bad_roster"},
      {"a stranger's", [](auto& r) { r.match.roster[0].player_id = make_uuid(); }, "local_player_not_found"},
      {"unknown tag", [](auto& r) { r.nameplates[0].cosmetic_id = "x"; }, "bad_nameplates"},
      {"a bot's tag", [](auto& r) { r.nameplates[0].actor_id = r.match.roster[3].actor_id; },
       "bad_nameplates"},
  };
  for (const auto& c : cases) {
    OnlineResult result = sound;
    c.spoil(result);
    EXPECT_EQ(ZrvConfirmedResultProjection::project(result, own_id).code(), c.reason) << c.name;
  }
  // An id of the wrong form has its own code, unlike a sound id that is missing from the roster,
  // which gives local_player_not_found.
  EXPECT_EQ(ZrvConfirmedResultProjection::project(sound, "me").code(), "bad_authenticated_player");
}

struct CardPictures : testing::Test {
  std::string draw(const ResultProjection& result) {
    Task<Result<std::string>> drawing = renderer.render(result);
    while (!drawing.done()) loop.turn();
    return *drawing.take();
  }
  static std::optional<bool> check(const std::string& file) {
    // The check works in steps: an empty optional means that there is more to look at, a value is
    // the verdict.
    PngCheck checking(file, ZrvResultCardRenderer::WIDTH, ZrvResultCardRenderer::HEIGHT);
    std::optional<bool> sound;
    while (!sound) sound = checking.step();
    return sound;
  }

  ManualClock clock;
  // The loop refers to the clock, and the renderer to the loop, the fonts and the texts, so these
  // must stay declared in this order.
  MainLoop loop{clock};
  const Fonts fonts{resources()};
  const ZrvTextCatalog texts{};
  const ZrvResultCardRenderer renderer{loop, fonts, texts};
  const ResultProjection won{.winner = Team::red,
                             .local_team = Team::red,
                             .red_score = 200,
                             .blue_score = 134,
                             .human_count = 3,
                             .bot_count = 5,
                             .nameplate_tag = TAG};
};

TEST_F(CardPictures, SayHowItEndedForThePlayer) {
  const auto model = [&](Team winner, const std::string& tag = "") {
    ResultProjection result = won;
    result.winner = winner;
    result.nameplate_tag = tag;
    return *renderer.card_model(result);
  };
  EXPECT_EQ(model(Team::red).outcome, "WIN");
  EXPECT_EQ(model(Team::blue).outcome, "LOSS");
  EXPECT_EQ(model(Team::none).outcome, "DRAW");
  EXPECT_EQ(model(Team::red).count_summary, "3 HUMAN / 5 BOT");
  EXPECT_EQ(model(Team::red, TAG).nameplate_text, "City Legend");
  EXPECT_EQ(model(Team::red).rewards_label, "REWARDS");
  EXPECT_EQ(model(Team::red).xp_text, "XP: SEE PROFILE");
  ResultProjection told = won;
  // Zero is a told value: the card says XP +0, while an unset xp points to the profile.
  told.xp = 0;
  told.credits = 25;
  EXPECT_EQ(renderer.card_model(told)->rewards_label, "CONFIRMED REWARDS");
  EXPECT_EQ(renderer.card_model(told)->xp_text, "XP +0");
  // Three humans and six bots make nine, one more than the eight accepted above.
  told.bot_count = 6;
  EXPECT_EQ(renderer.card_model(told).code(), "bad_composition");
}

TEST_F(CardPictures, ArePlainPngFiles) {
  std::string file = draw(won);
  write_file(std::filesystem::path(ZRV_BUILD_DIR) / "pictures" / "result_card.png", file);
  const auto* bytes = reinterpret_cast<const std::uint8_t*>(file.data());
  const auto picture = decode_image({bytes, file.size()});
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->width, ZrvResultCardRenderer::WIDTH);
  EXPECT_EQ(picture->height, ZrvResultCardRenderer::HEIGHT);
  EXPECT_EQ(picture->color(0, 0), Color::hex(0x1c1f24));
  EXPECT_EQ(picture->color(72, 1799), Color::hex(0xc7f464));  // the last panel's border
  EXPECT_EQ(picture->color(212, 818), Color::hex(0x4b8fe5));  // the triangle's foot
  EXPECT_EQ(check(file), true);

  // The length is given because the bytes begin with zeros, at which a plain literal would end.
  // Twelve is four bytes each for length, type and checksum.
  constexpr std::string_view TEXT("\0\0\0\0tEXt\x96\x42\xc5\x85", 12);  // a sound chunk, without words
  // The PNG signature takes 8 bytes and the header chunk 25, so 33 is the first place where
  // another chunk may stand.
  constexpr std::size_t BEHIND_HEADER = 33;
  std::string chatty = file;
  chatty.insert(BEHIND_HEADER, TEXT);
  std::string damaged = file;
  damaged[file.size() / 2] ^= 1;
  // The check wants more than a readable picture: even a sound text chunk is refused. Taking off
  // 12 bytes removes the closing chunk, and the damaged file has one bit flipped in its middle.
  const struct {
    const char* name;
    std::string file;
  } cases[] = {{"text", chatty},
               {"more behind it", file + "x"},
               {"cut", file.substr(0, file.size() - 12)},
               {"damaged", damaged},
               {"nothing", ""}};
  for (const auto& c : cases) EXPECT_EQ(check(c.file), false) << c.name;
}

}  // namespace
}  // namespace zrv
