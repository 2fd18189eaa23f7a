// Only newer versions of the game are downloaded this way, and a browser gets those by loading its page anew:
// here every download fails at once.
#include "net/http_stream.h"

namespace zrv {

struct HttpStream::Transfer {};

HttpStream::HttpStream(const std::string& /*url*/, const std::vector<std::string>& /*headers*/, Sink /*sink*/,
                       const HttpDetour& /*detour*/) {}
HttpStream::~HttpStream() = default;

void HttpStream::poll(std::size_t /*most*/) {}
HttpStream::State HttpStream::state() const {
  return State::failed;
}
int HttpStream::status() const {
  return 0;
}
bool HttpStream::answered() const {
  return false;
}
std::string HttpStream::header(std::string_view /*name*/) const {
  return "";
}

}  // namespace zrv
