// Requests as the backend's socket meets them. An input is what one connection sends; in it "@size" stands
// for the length of the body, and "@player", "@room" and the like for what only this backend knows.
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdint>
#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "backend/http_server.h"
#include "base/log.h"
#include "tests/backend/local_backend.h"

namespace {

using namespace zrv;

void require(bool holds) {
  if (!holds) std::abort();
}

void replace(std::string& text, std::string_view name, const std::string& value) {
  for (std::size_t at = text.find(name); at != std::string::npos; at = text.find(name, at + value.size()))
    text.replace(at, name.size(), value);
}

// A player with a skin and a room, whose match a server has begun.
struct Evening {
  Evening() {
    player.post("/v1/store/buy", {{"item_id", "skin_all_concrete"}, {"currency", "gold"}, {"quantity", 1}});
    const std::string room = player.post("/v1/rooms", {{"bot_fill", true}})["room_id"];
    const std::string path = "/v1/rooms/" + room;
    const std::string lease = local.register_server("one");
    player.post(path + "/ready", {{"ready", true}, {"team", "red"}, {"expected_version", 1}});
    const Answer allocation = player.post(path + "/start", {{"expected_version", 2}});
    const std::string match = allocation["match_id"];
    const Answer admission = player.post("/v1/matches/" + match + "/admission");
    names = {{"@player", player.token}, {"@id", player.id},
             {"@room", room},           {"@allocation", allocation["allocation_id"]},
             {"@match", match},         {"@ticket", admission["ticket"]},
             {"@lease", lease},         {"@content", contracts().build_identity_hash()}};
  }

  std::string fill_in(std::string text) const {
    for (const auto& [name, value] : names) replace(text, name, value);
    const std::size_t head = text.find("\r\n\r\n");
    replace(text, "@size", std::to_string(head == std::string::npos ? 0 : text.size() - head - 4));
    return text;
  }

  LogCapture log;
  LocalBackend local;
  const Caller player = local.player();
  std::vector<std::pair<std::string, std::string>> names;
};

// Sends all and hangs up after the answer, or when there should be one.
void talk(HttpServer& server, const std::string& text) {
  constexpr int TURNS = 6;
  const int line = ::socket(AF_INET, SOCK_STREAM, 0);
  const sockaddr_in to{.sin_family = AF_INET,
                       .sin_port = htons(static_cast<std::uint16_t>(server.port())),
                       .sin_addr = {htonl(INADDR_LOOPBACK)}};
  require(::connect(line, reinterpret_cast<const sockaddr*>(&to), sizeof to) == 0);
  // Forgotten at once, or the system would run out of ports.
  const linger at_once{.l_onoff = 1, .l_linger = 0};
  ::setsockopt(line, SOL_SOCKET, SO_LINGER, &at_once, sizeof at_once);
  ::send(line, text.data(), text.size(), MSG_NOSIGNAL);
  for (int i = 0; i < TURNS; ++i) server.poll();
  ::close(line);
  server.poll();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static std::optional<Evening> evening;
  static HttpServer server(0, [](const HttpCall& call) {
    const HttpAnswer answer = evening->local.backend.handle(call);
    const bool page = answer.type != "application/json";  // where orders are paid
    require(answer.status != 500 && (page || parse_json(answer.body).has_value()));
    return answer;
  });
  evening.emplace();
  talk(server, evening->fill_in(std::string(reinterpret_cast<const char*>(data), size)));
  return 0;
}
