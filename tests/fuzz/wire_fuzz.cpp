// Backend answers made up by a fuzzer. The first byte picks the record, the rest is its text.
#include <cstdint>
#include <cstdlib>

#include "base/resources.h"
#include "sim/wire/contracts.h"
#include "sim/wire/strict_json.h"

namespace {

using namespace zrv;

void require(bool holds) {
  if (!holds) std::abort();
}

// Our parser reads the usual by itself, and must not differ from the library's.
void compare(std::string_view text) {
  constexpr int ANY_DEPTH = 5000;
  if (text.starts_with("\xef\xbb\xbf")) return;  // a mark that only the library skips
  const auto read = parse_json(text, ANY_DEPTH);
  const Json expected = Json::parse(text, nullptr, false);
  require(read.has_value() == !expected.is_discarded());
  if (read) require(read->dump() == expected.dump());
}

void check(const ZrvContracts& contracts, std::string_view record, std::string_view text) {
  // The parser must never see more than the scanner allows it.
  if (ZrvStrictJson::valid(text)) require(parse_json(text).has_value());
  const auto decoded = contracts.decode(record, text);
  if (!decoded) return;
  const std::string sent = contracts.encode(record, *decoded);
  require(sent == to_text(*decoded));
  require(contracts.decode(record, sent, true) == decoded);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const ZrvContracts contracts(shipped_resources());
  constexpr std::string_view RECORDS[] = {
      "ProfileDto", "RoomDto",    "AllocationDto",         "ResultDto",
      "StoreDto",   "EventBatch", "MeasurementContextDto", "ProcessAssignmentDto"};
  if (size == 0) return 0;
  const std::string_view text(reinterpret_cast<const char*>(data) + 1, size - 1);
  compare(text);
  check(contracts, RECORDS[data[0] % std::size(RECORDS)], text);
  return 0;
}
