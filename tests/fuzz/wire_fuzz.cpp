// Backend answers made up by a fuzzer. The first byte picks the record ('0' is the first of the list), the
// rest is its text.
#include <cstdint>
#include <cstdlib>

#include "base/resources.h"
#include "client/player/account_records.h"
#include "client/player/play_records.h"
#include "client/player/player_activity.h"
#include "client/player/store_records.h"
#include "server/assignment.h"
#include "server/identity.h"
#include "sim/match/match.h"
#include "sim/wire/contracts.h"
#include "sim/wire/strict_json.h"
#include "tests/sim/shipped_content.h"

namespace {

using namespace zrv;

void require(bool holds) {
  if (!holds) std::abort();
}

// Our parser reads the usual by itself, and must not differ from the library's.
void compare(std::string_view text) {
  constexpr int ANY_DEPTH = 5000;
  // Only the library skips a byte order mark, and takes a zero for the end of the text.
  if (text.starts_with("\xef\xbb\xbf") || text.find('\0') != std::string_view::npos) return;
  const auto read = parse_json(text, ANY_DEPTH);
  const Json expected = Json::parse(text, nullptr, false);
  require(read.has_value() == !expected.is_discarded());
  if (read) require(read->dump() == expected.dump());
}

// Records of which the program makes something of its own.
void use(const ZrvContracts& contracts, std::string_view record, const Json& body) {
  if (record == "RoomDto") require(read_room(body).members.size() <= 8);
  if (record == "AdmissionDto") require(!read_ticket(body).match_id.empty());
  if (record == "SessionDto") require(!read_session(body).player_id.empty());
  if (record == "ProfileDto") require(!read_profile(body).player_id.empty());
  if (record == "ConfigDto") require(!read_config(body).content_hash.empty());
  if (record == "StoreDto") require(read_store(body).items.size() == field(body, "items").size());
  if (record == "HeroCatalogDto") require(read_hero_offers(body).size() <= 128);
  if (record == "ResultDto") {
    const OnlineResult result = read_result(body);
    require(result.state != ResultState::cancelled && result.match.roster.size() <= 8);
  }
  if (record == "ResultPendingDto") require(read_result(body).state == ResultState::pending);
  if (record == "MatchCancelledDto") require(read_result(body).state == ResultState::cancelled);
  if (record == "AllocationDto") {
    const Allocation allocation = read_allocation(body);
    require(!allocation.endpoint || (allocation.endpoint->port > 0 && allocation.endpoint->port <= 65535));
  }
  if (record == "ProcessAssignmentDto") {
    const std::string lease = field(body, "lease_id").get<std::string>();
    const auto assignment = parse_assignment(contracts, body, "dev-1", lease);
    if (assignment) require(!assignment->roster.empty() && assignment->roster.size() <= 8);
  }
}

// What a server is told about a player is no record of the contracts.
void admit(const Json& body) {
  static ZrvMatch world(shipped_content(), {.server = true});
  static ZrvActor& player = *world.spawn("player", Team::red, false, 1);
  apply_identity(player, world, body);
  apply_equipment(player, body);
  require(player.health > 0);
  JsonText text;
  text.begin_object();
  write_snapshot(world.snapshot(), text);
  text.end_object();
  require(parse_json(text.text()).has_value());
}

void check(const ZrvContracts& contracts, std::string_view record, std::string_view text) {
  // The parser must never see more than the scanner allows it.
  const auto body = parse_json(text);
  if (ZrvStrictJson::valid(text)) require(body.has_value());
  if (body && record == "AdmissionGrantDto") admit(*body);
  if (body) {
    ZrvPlayerActivity::parse_display(*body);
    valid_crypto_order(read_crypto_order(*body));
    read_zinq_order(*body);
  }
  const auto decoded = contracts.decode(record, text);
  if (!decoded) return;
  use(contracts, record, *decoded);
  const std::string sent = contracts.encode(record, *decoded);
  require(sent == to_text(*decoded));
  require(contracts.decode(record, sent, true) == decoded);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const ZrvContracts contracts(shipped_resources());
  constexpr std::string_view RECORDS[] = {"ProfileDto",
                                          "RoomDto",
                                          "AllocationDto",
                                          "ResultDto",
                                          "StoreDto",
                                          "EventBatch",
                                          "MeasurementContextDto",
                                          "ProcessAssignmentDto",
                                          "AdmissionGrantDto",
                                          "ServerLeaseDto",
                                          "SessionDto",
                                          "ConfigDto",
                                          "AdmissionDto",
                                          "ResultPendingDto",
                                          "MatchCancelledDto",
                                          "HeroCatalogDto",
                                          "CheckoutDto",
                                          "RewardIntentDto",
                                          "AssignmentDto",
                                          "FeedbackListDto",
                                          "FeedbackReceiptDto",
                                          "ReportDto",
                                          "NameDto",
                                          "DeletionDto",
                                          "DeletionConfirmationDto",
                                          "EventAcceptedDto",
                                          "AcknowledgementDto"};
  if (size == 0) return 0;
  const std::string_view text(reinterpret_cast<const char*>(data) + 1, size - 1);
  compare(text);
  check(contracts, RECORDS[static_cast<std::uint8_t>(data[0] - '0') % std::size(RECORDS)], text);
  return 0;
}
