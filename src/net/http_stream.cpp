#include "net/http_stream.h"

#include <curl/curl.h>

#include <map>
#include <utility>

#include "base/text.h"

namespace zrv {

struct HttpStream::Transfer {
  CURLM* multi = curl_multi_init();
  CURL* easy = curl_easy_init();
  curl_slist* sent_headers = nullptr;
  Sink sink;
  HttpDetour detour;
  curl_slist* connect_to = nullptr;
  std::map<std::string, std::string, std::less<>> headers;
  bool answered = false;
  bool paused = false;
  std::size_t room = 0;  // bytes that may still be taken in this call
  State state = State::running;

  ~Transfer() {
    curl_multi_remove_handle(multi, easy);
    curl_easy_cleanup(easy);
    curl_multi_cleanup(multi);
    curl_slist_free_all(sent_headers);
    curl_slist_free_all(connect_to);
  }

  static std::size_t take_header(const char* data, std::size_t, std::size_t size, void* transfer) {
    auto& self = *static_cast<Transfer*>(transfer);
    const std::string_view line = trimmed({data, size});
    const std::size_t colon = line.find(':');
    if (line.empty()) self.answered = true;
    if (line.starts_with("HTTP/")) self.headers.clear();
    if (colon != line.npos && !line.starts_with("HTTP/"))
      self.headers[lower_case(std::string(line.substr(0, colon)))] = trimmed(line.substr(colon + 1));
    return size;
  }
  static std::size_t take_piece(const char* data, std::size_t, std::size_t size, void* transfer) {
    auto& self = *static_cast<Transfer*>(transfer);
    if (self.room == 0) {
      self.paused = true;
      return CURL_WRITEFUNC_PAUSE;  // it is offered again
    }
    self.room -= std::min(self.room, size);
    return self.sink({data, size}) ? size : 0;
  }
};

HttpStream::HttpStream(const std::string& url, const std::vector<std::string>& headers, Sink sink,
                       const HttpDetour& detour)
    : transfer_(std::make_unique<Transfer>()) {
  constexpr long PIECE = 65536;
  Transfer& self = *transfer_;
  self.sink = std::move(sink);
  self.detour = detour;
  for (const std::string& header : headers)
    self.sent_headers = curl_slist_append(self.sent_headers, header.c_str());
  CURL* easy = self.easy;
  curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
  curl_easy_setopt(easy, CURLOPT_HTTPHEADER, self.sent_headers);
  curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "https");
  curl_easy_setopt(easy, CURLOPT_PROXY, "");
  curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(easy, CURLOPT_BUFFERSIZE, PIECE);
  curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, Transfer::take_header);
  curl_easy_setopt(easy, CURLOPT_HEADERDATA, &self);
  curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, Transfer::take_piece);
  curl_easy_setopt(easy, CURLOPT_WRITEDATA, &self);
  if (!detour.connect_to.empty()) {
    self.connect_to = curl_slist_append(nullptr, detour.connect_to.c_str());
    curl_easy_setopt(easy, CURLOPT_CONNECT_TO, self.connect_to);
  }
  if (!detour.trusted_ca.empty()) {
    curl_blob blob{self.detour.trusted_ca.data(), self.detour.trusted_ca.size(), CURL_BLOB_NOCOPY};
    curl_easy_setopt(easy, CURLOPT_CAINFO_BLOB, &blob);
    curl_easy_setopt(easy, CURLOPT_CAPATH, nullptr);
  }
  curl_multi_add_handle(self.multi, easy);
}

HttpStream::~HttpStream() = default;

void HttpStream::poll(std::size_t most) {
  Transfer& self = *transfer_;
  if (self.state != State::running) return;
  self.room = most;
  if (std::exchange(self.paused, false)) curl_easy_pause(self.easy, CURLPAUSE_CONT);
  int running = 0;
  curl_multi_perform(self.multi, &running);
  int left = 0;
  while (const CURLMsg* message = curl_multi_info_read(self.multi, &left))
    if (message->msg == CURLMSG_DONE)
      self.state = message->data.result == CURLE_OK ? State::complete : State::failed;
}

HttpStream::State HttpStream::state() const {
  return transfer_->state;
}

int HttpStream::status() const {
  long status = 0;
  curl_easy_getinfo(transfer_->easy, CURLINFO_RESPONSE_CODE, &status);
  return static_cast<int>(status);
}

bool HttpStream::answered() const {
  return transfer_->answered;
}

std::string HttpStream::header(std::string_view name) const {
  const auto found = transfer_->headers.find(lower_case(std::string(name)));
  return found == transfer_->headers.end() ? "" : found->second;
}

}  // namespace zrv
