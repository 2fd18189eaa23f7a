// Files as a crash, a disk or a stranger may have left them: configurations, the stored session, results on
// their way to the backend.
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/main_loop.h"
#include "base/random.h"
#include "base/resources.h"
#include "net/api_client.h"
#include "net/client_config.h"
#include "net/session_store.h"
#include "server/config.h"
#include "server/result_outbox.h"
#include "sim/wire/contracts.h"

namespace {

using namespace zrv;

void require(bool holds) {
  if (!holds) std::abort();
}

class Reader {
 public:
  ~Reader() { std::filesystem::remove_all(folder_); }

  void read(const std::string& text) {
    if (const auto value = parse_json(text)) {
      if (const auto config = parse_server_config(*value))
        require(config->port >= 0 && config->port <= 65535);
    }
    read_session(text);
    read_result(text);
    write("Content/client-config.json", text);
    require(!load_client_config(Resources({folder_}), {}).region.empty());
  }

 private:
  // What was read can be stored and read again.
  void read_session(const std::string& text) {
    constexpr std::string_view ORIGIN = "https://a";
    storage_.text = text;
    const auto record = store_.load_record(ORIGIN);
    if (!record || record->player_id().empty()) return;
    require(store_.save_session(ORIGIN, record->session, record->refresh_request_key));
    require(store_.load_session(ORIGIN) == record->session);
  }
  // Without a backend to confirm it, no file ever goes.
  void read_result(const std::string& text) {
    write("outbox/result.json", text);
    Task<DeliveryReport> delivery = outbox_.flush(api_, "token");
    require(delivery.done());
    const DeliveryReport report = delivery.take();
    require(report.acknowledged == 0 && report.pending + report.conflicts == 1);
    require(outbox_.has_pending());
  }
  void write(const char* name, const std::string& text) {
    std::filesystem::create_directories((folder_ / name).parent_path());
    std::ofstream(folder_ / name, std::ios::binary) << text;
  }

  const std::filesystem::path folder_ =
      std::filesystem::temp_directory_path() / ("zrv_files_fuzz_" + make_uuid());
  const ZrvContracts contracts_{shipped_resources()};
  const SystemClock clock_{};
  MainLoop loop_{clock_};
  ZrvApiClient api_{loop_, contracts_, {}};
  MemorySessionStorage storage_;
  ZrvSessionStore store_{&storage_, contracts_, clock_};
  ZrvResultOutbox outbox_{contracts_, folder_ / "outbox"};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static Reader reader;
  reader.read(std::string(reinterpret_cast<const char*>(data), size));
  return 0;
}
