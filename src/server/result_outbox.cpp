#include "server/result_outbox.h"

#include <algorithm>
#include <system_error>

#include "base/files.h"
#include "base/hash.h"
#include "base/json.h"
#include "net/api_client.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace fs = std::filesystem;

namespace {

constexpr const char* RECORD = "ResultSubmission";

struct OutboxEntry {
  std::string hash;
  std::string payload;  // the request's body, byte for byte
  bool operator==(const OutboxEntry&) const = default;
};

std::optional<OutboxEntry> read_entry(const fs::path& file) {
  const Json record = parse_json(read_file(file).value_or("")).value_or(Json());
  const auto hash = read_text(field(record, "hash"));
  const auto payload = read_text(field(record, "payload"));
  if (!hash || !payload) return std::nullopt;
  return OutboxEntry{*hash, *payload};
}

}  // namespace

bool ZrvResultOutbox::enqueue(const Json& result) const {
  const std::string match_id = read_text(field(result, "match_id")).value_or("");
  const std::string payload = contracts_.encode(RECORD, result);
  if (!ZrvContracts::uuid(match_id) || payload.empty()) return false;
  const OutboxEntry entry{sha256_hex(payload), payload};
  const fs::path file = directory_ / (match_id + ".json");
  std::error_code error;
  if (fs::exists(file, error) || error) return read_entry(file) == entry;
  const Json record{{"schema_version", 1}, {"hash", entry.hash}, {"payload", entry.payload}};
  return write_file(file, to_text(record), Access::owner);
}

std::optional<std::vector<fs::path>> ZrvResultOutbox::scan() const {
  if (!make_folders(directory_, Access::owner)) return std::nullopt;
  std::vector<fs::path> files;
  std::error_code error;
  for (fs::directory_iterator at(directory_, error), end; !error && at != end; at.increment(error)) {
    std::error_code ignored;
    if (at->path().extension() == ".json" && !at->is_directory(ignored)) files.push_back(at->path());
  }
  if (error) return std::nullopt;
  std::ranges::sort(files);
  return files;
}

bool ZrvResultOutbox::has_pending() const {
  const auto files = scan();
  return !files || !files->empty();
}

Task<DeliveryReport> ZrvResultOutbox::flush(ZrvApiClient& api, std::string server_token) const {
  const auto files = scan();
  if (!files) co_return DeliveryReport{.pending = 1};
  DeliveryReport report;
  const int generation = api.generation();
  for (const fs::path& file : *files) {
    Delivery delivery = Delivery::pending;
    if (generation == api.generation()) delivery = co_await deliver(api, server_token, file);
    report.acknowledged += delivery == Delivery::acknowledged;
    report.pending += delivery == Delivery::pending;
    report.conflicts += delivery == Delivery::conflict;
  }
  co_return report;
}

Task<ZrvResultOutbox::Delivery> ZrvResultOutbox::deliver(ZrvApiClient& api, std::string server_token,
                                                         fs::path file) const {
  const auto entry = read_entry(file);
  if (!entry || sha256_hex(entry->payload) != entry->hash) co_return Delivery::conflict;
  const auto result = contracts_.decode(RECORD, entry->payload, true);
  if (!result) co_return Delivery::conflict;
  const std::string match_id = field(*result, "match_id").get<std::string>();
  ApiRequest request{.path = "/internal/matches/" + match_id + "/results",
                     .method = "POST",
                     .body = *result,
                     .request_key = match_id,
                     .server_token = server_token,
                     .request_record = RECORD};
  const ApiResponse response = co_await api.send_request(std::move(request));
  if (!response.ok) co_return response.status == 409 ? Delivery::conflict : Delivery::pending;
  if (field(response.body, "result_hash") != entry->hash) co_return Delivery::conflict;
  std::error_code error;
  fs::remove(file, error);
  co_return error ? Delivery::pending : Delivery::acknowledged;
}

}  // namespace zrv
