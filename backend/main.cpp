// Serves on 127.0.0.1 and says where in one line of JSON. See USAGE.
#include <charconv>
#include <cstdio>
#include <optional>
#include <string>
#include <string_view>

#include "backend/backend.h"
#include "base/files.h"
#include "base/log.h"
#include "base/resources.h"
#include "sim/content.h"
#include "sim/wire/contracts.h"

namespace {

constexpr const char* USAGE =
    "Usage: zrv_backend [--port N] [--data FILE] [--server-token TEXT] [--search-ms N] [--demo]\n"
    "                   [--certificate FILE --key FILE] [--superadmin EMAIL] [--ad-network-key FILE]\n"
    "                   [--page ORIGIN]\n"
    "Without --data nothing is kept. With a certificate it speaks HTTPS, as release builds demand. Whoever\n"
    "knows the ad network's key can tell that an advertisement was watched. The page of the browser build\n"
    "may call once its origin is named, such as http://localhost:8080.\n";

struct Arguments {
  int port = 8080;
  std::string data = ":memory:";
  std::string certificate;
  std::string key;
  std::string ad_network_key;
  zrv::BackendOptions options{.server_token = "local-server"};
  bool valid = true;
};

template <class Number>
bool read_number(std::string_view text, Number& out) {
  const auto result = std::from_chars(text.data(), text.data() + text.size(), out);
  return result.ec == std::errc() && result.ptr == text.data() + text.size() && out >= 0;
}

Arguments read_arguments(int count, char** values) {
  Arguments arguments;
  for (int i = 1; i < count; ++i) {
    const std::string_view name = values[i];
    if (name == "--demo") {
      arguments.options.demo = true;
      continue;
    }
    if (i + 1 == count) return {.valid = false};
    const std::string_view value = values[++i];
    if (name == "--port") {
      arguments.valid &= read_number(value, arguments.port);
    } else if (name == "--search-ms") {
      arguments.valid &= read_number(value, arguments.options.search_ms);
    } else if (name == "--data") {
      arguments.data = value;
    } else if (name == "--certificate") {
      arguments.certificate = value;
    } else if (name == "--key") {
      arguments.key = value;
    } else if (name == "--superadmin") {
      arguments.options.superadmin = value;
    } else if (name == "--ad-network-key") {
      arguments.ad_network_key = value;
    } else if (name == "--page") {
      arguments.options.page_origin = value;
    } else if (name == "--server-token") {
      arguments.options.server_token = value;
    } else {
      arguments.valid = false;
    }
  }
  return arguments;
}

// Empty when no file was named, nothing when it can't be read.
std::optional<std::string> read_given(const std::string& file) {
  return file.empty() ? std::string() : zrv::read_file(file);
}

}  // namespace

int main(int count, char** values) {
  using namespace zrv;
  Arguments arguments = read_arguments(count, values);
  if (!arguments.valid || arguments.options.server_token.empty()) {
    std::fputs(USAGE, stderr);
    return 2;
  }
  const bool secure = !arguments.certificate.empty();
  const auto certificate = read_given(arguments.certificate);
  const auto key = read_given(arguments.key);
  const auto ad_network_key = read_given(arguments.ad_network_key);
  if (!certificate || !key || !ad_network_key) {
    log_error("Can't read the certificate or a key");
    return 1;
  }
  arguments.options.ad_network_key = *ad_network_key;
  Records records(arguments.data);
  if (!records.open()) return 1;
  const SystemClock clock;
  const Resources resources = shipped_resources();
  const Content content(resources);
  const ZrvContracts contracts(resources);
  Backend backend(records, clock, content, contracts, arguments.options);
  HttpServer server(
      arguments.port, [&](const HttpCall& call) { return backend.handle(call); }, *certificate, *key);
  if (!server.running()) {
    log_error("Can't serve on port " + std::to_string(arguments.port));
    return 1;
  }
  const std::string scheme = secure ? "https" : "http";
  backend.options.address = scheme + "://localhost:" + std::to_string(server.port());
  print_diagnostic({{"zrv_backend", backend.options.address}});
  for (;;) server.poll(1000);
}
