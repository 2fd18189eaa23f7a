#include "server/result_outbox.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "base/hash.h"
#include "tests/server/online_match.h"

namespace zrv {
namespace {

struct Outbox : OnlineMatch {
  ZrvResultOutbox outbox{contracts(), folder / "outbox"};

  Json made_up_result(int red_score = 3) const {
    return {{"match_id", "0f8fad5b-d9cb-469f-a165-70867728950e"},
            {"content_hash", std::string(64, 'a')},
            {"reason", "timeout"},
            {"winner", "red"},
            {"red_score", red_score},
            {"blue_score", 1},
            {"duration_seconds", 300},
            {"roster", Json::array()}};
  }
  std::filesystem::path file() const { return outbox.scan().value().front(); }
  // Times that the backend has paid for the match.
  std::int64_t experience(const WirePlayer& player) {
    return records.find("player", player.account.id)["profile"]["xp"].get<std::int64_t>();
  }
};

TEST_F(Outbox, KeepsTheFirstResultOfAMatch) {
  EXPECT_FALSE(outbox.has_pending());
  EXPECT_TRUE(outbox.enqueue(made_up_result()));
  EXPECT_TRUE(outbox.enqueue(made_up_result()));
  EXPECT_FALSE(outbox.enqueue(made_up_result(4)));
  EXPECT_EQ(outbox.scan()->size(), 1u);
  Json junk = made_up_result();
  junk["match_id"] = "../escape";
  EXPECT_FALSE(outbox.enqueue(junk));
  junk = made_up_result();
  junk["unknown"] = 1;
  EXPECT_FALSE(outbox.enqueue(junk));
}

// A process that is killed while it writes leaves whole files only, and nothing of what it had reported as
// stored is missing.
TEST_F(Outbox, SurvivesAKillAtAnyMoment) {
  answer = [](const HttpCall& call) {
    return HttpAnswer{200, to_text(Json{{"result_hash", sha256_hex(call.body)}})};
  };
  ZrvApiClient api(loop, contracts(), {.debug = true});
  EXPECT_TRUE(api.configure(pooled().api_url));
  for (int round = 0; round < 8; ++round) {
    int pipe_ends[2];
    ASSERT_EQ(::pipe(pipe_ends), 0);
    const pid_t writer = ::fork();
    ASSERT_GE(writer, 0);
    if (writer == 0) {
      Json result = made_up_result();
      for (;;) {
        result["match_id"] = make_uuid();
        if (!outbox.enqueue(result) || ::write(pipe_ends[1], "x", 1) != 1) ::_exit(1);
      }
    }
    ::close(pipe_ends[1]);
    char byte;
    int stored = 0;
    while (::read(pipe_ends[0], &byte, 1) == 1)
      if (++stored == round + 1) ::kill(writer, SIGKILL);
    ::close(pipe_ends[0]);
    ::waitpid(writer, nullptr, 0);

    Task<DeliveryReport> delivery = outbox.flush(api, "token");
    EXPECT_TRUE(run_until([&] { return delivery.done(); }, 100000));
    const DeliveryReport report = delivery.take();
    EXPECT_TRUE(report.settled());
    // The last one may have been stored without a word.
    EXPECT_GE(report.acknowledged, stored);
    EXPECT_LE(report.acknowledged, stored + 1);
  }
}

// Wherever the process dies after the match, the next one delivers its result once.
TEST_F(Outbox, NoCrashLosesOrDoublesAResult) {
  enum class Moment { written, unheard, deaf, half_written };
  const struct {
    const char* name;
    Moment moment;
  } cases[] = {{"before it was sent", Moment::written},
               {"the backend has it, the answer got lost", Moment::unheard},
               {"the backend was away", Moment::deaf},
               {"a later write was cut off", Moment::half_written}};
  std::int64_t once = 0;
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    answer = [&](const HttpCall& call) {
      if (!call.path.ends_with("/results")) return backend.handle(call);
      if (c.moment == Moment::unheard) backend.handle(call);
      return HttpAnswer{0, ""};
    };
    players.clear();
    start(pooled());
    enter_match(1);
    end_match();
    if (c.moment == Moment::unheard || c.moment == Moment::deaf) {
      EXPECT_TRUE(run_until([&] { return count("/results") > 0; }));
    }
    if (c.moment == Moment::half_written) {
      write_file(folder / "outbox" / "7c9e6679-7425-40de-944b-e07fc1f90ae7.json.12.tmp", "{\"hash");
    }
    EXPECT_TRUE(outbox.has_pending());
    server.reset();

    calls.clear();
    answer = [&](const HttpCall& call) { return backend.handle(call); };
    start(pooled());
    EXPECT_TRUE(run_until([&] { return count("/register") > 0; }));
    EXPECT_EQ(count("/results"), 1);
    EXPECT_TRUE(calls.front().path.ends_with("/results")) << "results come first";
    EXPECT_FALSE(outbox.has_pending());
    EXPECT_EQ(result(*players[0]).status, 200);
    if (once == 0) once = experience(*players[0]);
    EXPECT_GT(once, 0);
    EXPECT_EQ(experience(*players[0]), once);
  }
}

TEST_F(Outbox, WhatTheBackendDoesNotConfirmStaysAndKeepsPlayersOut) {
  const std::string hash = sha256_hex("another result");
  const struct {
    const char* name;
    HttpAnswer answer;
    bool damaged;
  } cases[] = {{"another result is known", {409, R"({"code":"conflict"})"}, false},
               {"another hash", {200, to_text(Json{{"result_hash", hash}})}, false},
               {"damaged file", {200, "{}"}, true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    std::filesystem::remove_all(folder / "outbox");
    EXPECT_TRUE(outbox.enqueue(made_up_result()));
    if (c.damaged) {
      std::string text = read_file(file()).value();
      text.replace(text.find("timeout"), 7, "timeouT");
      EXPECT_TRUE(write_file(file(), text));
    }
    calls.clear();
    answer = [&](const HttpCall&) { return c.answer; };
    start(pooled());
    run_ms(11000);
    EXPECT_EQ(count("/register"), 0);
    EXPECT_EQ(count("/results"), c.damaged ? 0 : 3);
    EXPECT_TRUE(outbox.has_pending());
  }
}

TEST_F(Outbox, AResultWhoseFileIsGoneIsWrittenAgain) {
  start(pooled());
  enter_match(1);
  end_match();
  std::filesystem::remove_all(folder / "outbox");
  EXPECT_TRUE(run_until([&] { return result(*players[0]).status == 200; }, 1000));
}

TEST_F(Outbox, AServerGoesOnWhenTheOperatorHasClearedADisputedResult) {
  answer = [&](const HttpCall& call) {
    if (call.path.ends_with("/results")) {
      HttpCall other = call;
      other.headers["idempotency-key"] = "other";
      Json result = parse_json(call.body).value();
      result["red_score"] = 123;
      other.body = to_text(result);
      backend.handle(other);
    }
    return backend.handle(call);
  };
  start(pooled());
  enter_match(1);
  end_match();
  run_ms(11000);
  EXPECT_EQ(server->world().phase, Phase::finishing) << "the result is not settled";
  EXPECT_EQ(std::ranges::count(log.diagnostics(), R"({"result_pending":"conflict"})"), 1);
  std::filesystem::remove(file());
  EXPECT_TRUE(run_until([&] { return server->world().phase == Phase::warmup; }, 1000));
}

}  // namespace
}  // namespace zrv
