#include "server/intake.h"

#include <gtest/gtest.h>

#include "base/json.h"

namespace zrv {
namespace {

using Action = Intake::Action;
using enum ServerStage;

const std::string HASH(64, 'a');

Json admission(const std::string& ticket = "ticket", const std::string& hash = HASH, int protocol = 1) {
  return {{"kind", "admission"}, {"ticket", ticket}, {"protocol_version", protocol}, {"content_hash", hash}};
}
Json ping(Json nonce) {
  return {{"kind", "clock_ping"}, {"nonce", std::move(nonce)}};
}
Json command(Json record) {
  return {{"kind", "command"}, {"command", std::move(record)}};
}

TEST(Intake, EveryStageSortsInItsOwnWay) {
  constexpr Sender STRANGER;
  constexpr Sender PLAYER{.admitted = true};
  const Json order = ZrvRules::command_record(ZrvRules::command(5, 6));
  Json no_ticket = admission();
  no_ticket.erase("ticket");
  const struct {
    const char* name;
    IntakeState server;
    Sender sender;
    Json message;
    Action action;
  } cases[] = {
      {"closed", {closed, true, HASH}, PLAYER, ping(1), Action::disconnect},
      {"no match yet", {waiting, true, HASH}, STRANGER, admission(), Action::hold_admission},
      {"no match, held already", {waiting, true, HASH, 8}, {.waiting = true}, admission(), Action::ignore},
      {"no match, eight wait", {waiting, true, HASH, 8}, STRANGER, admission(), Action::disconnect},
      {"no match, not registered", {waiting, false, HASH}, STRANGER, admission(), Action::disconnect},
      {"no match, other content", {waiting, true, HASH}, STRANGER, admission("t", "b"), Action::disconnect},
      {"no match, other protocol",
       {waiting, true, HASH},
       STRANGER,
       admission("t", HASH, 2),
       Action::disconnect},
      {"no match, no ticket", {waiting, true, HASH}, STRANGER, no_ticket, Action::disconnect},
      {"no match, ping", {waiting, true, HASH}, STRANGER, ping(1), Action::disconnect},
      {"match", {playing, true, HASH}, STRANGER, admission("t", "b", 2), Action::admit},
      {"match, no ticket", {playing, true, HASH}, STRANGER, no_ticket, Action::admit},
      {"match, long ticket",
       {playing, true, HASH},
       STRANGER,
       admission(std::string(257, 't')),
       Action::disconnect},
      {"match, again", {playing, true, HASH}, {.pending = true}, admission(), Action::ignore},
      {"match, early ping", {playing, true, HASH}, STRANGER, ping(1), Action::ignore},
      {"player pings", {playing, true, HASH}, PLAYER, ping(4294967295), Action::answer_ping},
      {"player pings badly", {playing, true, HASH}, PLAYER, ping(0), Action::ignore},
      {"player plays", {playing, true, HASH}, PLAYER, command(order), Action::submit_command},
      {"player sends junk", {playing, true, HASH}, PLAYER, command(3), Action::ignore},
      {"player asks again", {playing, true, HASH}, PLAYER, admission(), Action::ignore},
      {"over, player", {finishing, true, HASH}, PLAYER, command(order), Action::ignore},
      {"over, stranger", {finishing, true, HASH}, STRANGER, admission(), Action::disconnect},
  };
  for (const auto& c : cases)
    EXPECT_EQ(sort_message(c.server, c.sender, c.message).action, c.action) << c.name;
}

}  // namespace
}  // namespace zrv
