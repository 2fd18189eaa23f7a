#include "client/player/calls.h"

#include "net/api_client.h"

namespace zrv {

namespace {

// Everything but letters, digits and "-._~", so that an id stays one part of the path.
std::string encode(std::string_view id) {
  constexpr char HEX[] = "0123456789ABCDEF";
  std::string encoded;
  for (const char c : id) {
    const auto byte = static_cast<unsigned char>(c);
    const bool letter = (byte | 32) >= 'a' && (byte | 32) <= 'z';
    if (letter || (byte >= '0' && byte <= '9') || byte == '-' || byte == '.' || byte == '_' || byte == '~') {
      encoded += c;
    } else {
      encoded += '%';
      encoded += HEX[byte >> 4];
      encoded += HEX[byte & 15];
    }
  }
  return encoded;
}

}  // namespace

ApiRequest make_request(const BackendCall& call, Json body, std::string_view id) {
  std::string path(call.path);
  if (const std::size_t at = path.find('*'); at != std::string::npos) path.replace(at, 1, encode(id));
  return {.path = std::move(path),
          .method = std::string(call.method),
          .body = std::move(body),
          .request_record = std::string(call.request),
          .response_record = std::string(call.answer)};
}

}  // namespace zrv
