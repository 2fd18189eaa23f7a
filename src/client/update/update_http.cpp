#include "client/update/update_http.h"

#include <charconv>

#include "base/main_loop.h"
#include "base/text.h"
#include "client/device/version.h"
#include "client/update/update_manifest.h"

namespace zrv {
namespace {

enum Status { ALL = 200, PART = 206, NOT_THAT_RANGE = 416 };

bool is_redirect(int status) {
  return status == 301 || status == 302 || status == 303 || status == 307 || status == 308;
}

}  // namespace

std::int64_t ZrvUpdateHttp::range_start(std::string_view value) {
  constexpr std::string_view UNIT = "bytes ";
  const std::string text = lower_case(std::string(trimmed(value)));
  if (!text.starts_with(UNIT)) return -1;
  const char* begin = text.data() + UNIT.size();
  const char* end = text.data() + std::min(text.find('-', UNIT.size()), text.size());
  std::int64_t first = -1;
  const auto read = std::from_chars(begin, end, first);
  return read.ec == std::errc() && read.ptr == end && first >= 0 ? first : -1;
}

Task<std::string> ZrvUpdateHttp::fetch(std::string url, std::int64_t offset, Sink sink) {
  for (int request = 0; request <= MAX_REDIRECTS; ++request) {
    if (!ZrvUpdateManifest::allowed_url(url)) co_return "untrusted_url";
    std::string redirect;
    std::string code = co_await fetch_from(url, offset, sink, redirect);
    if (redirect.empty()) co_return code;
    const bool on_site = redirect.starts_with('/') && !redirect.starts_with("//");
    url = on_site ? std::string(ZrvUpdateManifest::ORIGIN) + redirect : redirect;
  }
  co_return "too_many_redirects";
}

// Leaves the address in `redirect` when the answer is elsewhere.
Task<std::string> ZrvUpdateHttp::fetch_from(std::string url, std::int64_t offset, const Sink& sink,
                                            std::string& redirect) {
  using State = HttpStream::State;
  std::vector<std::string> headers{
      "Accept: application/vnd.android.package-archive, application/octet-stream, */*",
      "Accept-Encoding: identity", "User-Agent: Zorvane/" + running_.version()};
  if (offset > 0) headers.push_back("Range: bytes=" + std::to_string(offset) + "-");
  bool first = true, refused = false;
  std::int64_t alive_ms = loop_.clock().ms();
  HttpStream* answer = nullptr;
  const HttpStream::Sink take = [&](std::string_view piece) {
    const int status = answer->status();
    // What a redirect or a refusal says besides is nothing for a package.
    if (status != ALL && status != PART) return true;
    if (status == PART && range_start(answer->header("content-range")) != offset) return false;
    alive_ms = loop_.clock().ms();
    refused = !sink(piece, std::exchange(first, false) && status == ALL && offset > 0);
    return !refused;
  };
  HttpStream stream(url, headers, take, detour_);
  answer = &stream;
  bool answered = false;
  while (stream.state() == State::running) {
    stream.poll(BYTES_PER_FRAME);
    if (!std::exchange(answered, stream.answered()) && answered) alive_ms = loop_.clock().ms();
    if (stream.answered() && stream.status() > ALL && stream.status() != PART) break;
    if (stream.state() != State::running) break;
    if (loop_.clock().ms() - alive_ms > STALL_MS) co_return "network";
    co_await loop_.next_frame();
  }
  const int status = stream.status();
  if (refused) co_return "aborted";
  if (stream.answered() && is_redirect(status)) {
    redirect = stream.header("location");
    co_return redirect.empty() ? "untrusted_url" : "redirect";
  }
  const bool other_part = status == PART && range_start(stream.header("content-range")) != offset;
  if (stream.answered() && (other_part || status == NOT_THAT_RANGE)) co_return "size_mismatch";
  if (stream.answered() && status != ALL && status != PART) co_return "http_" + std::to_string(status);
  co_return stream.state() == State::complete ? "ok" : "network";
}

}  // namespace zrv
