#include "net/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>
#include <utility>

namespace zrv {

namespace {

struct EasyDeleter {
  void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
};
struct HeadersDeleter {
  void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};

bool certificate_out_of_date(CURL* easy) {
  constexpr long NOT_YET_VALID = 9, HAS_EXPIRED = 10;  // as OpenSSL numbers them
  long reason = 0;
  curl_easy_getinfo(easy, CURLINFO_SSL_VERIFYRESULT, &reason);
  return reason == NOT_YET_VALID || reason == HAS_EXPIRED;
}

}  // namespace

struct HttpClient::Transfer {
  HttpRequest request;
  std::unique_ptr<curl_slist, HeadersDeleter> headers;
  std::unique_ptr<CURL, EasyDeleter> easy;
  std::string answer;
  Promise<HttpResponse> promise;

  static std::size_t take_answer(const char* data, std::size_t, std::size_t size, void* transfer) {
    auto& self = *static_cast<Transfer*>(transfer);
    if (self.answer.size() + size > self.request.max_answer) return 0;  // ends the transfer
    self.answer.append(data, size);
    return size;
  }

  void prepare();
};

void HttpClient::Transfer::prepare() {
  CURL* handle = easy.get();
  curl_slist* list = nullptr;
  for (const std::string& header : request.headers) list = curl_slist_append(list, header.c_str());
  list = curl_slist_append(list, "Expect:");  // or a longer body would wait a second for leave to go
  headers.reset(list);

  curl_easy_setopt(handle, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(handle, CURLOPT_HTTPHEADER, list);
  if (request.method != "GET") {
    curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.body.c_str());
    curl_easy_setopt(handle, CURLOPT_CUSTOMREQUEST, request.method.c_str());
  }
  curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(handle, CURLOPT_PROXY, "");
  curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout_ms));
  curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, take_answer);
  curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
  if (!request.trusted_ca.empty()) {
    curl_blob blob{request.trusted_ca.data(), request.trusted_ca.size(), CURL_BLOB_NOCOPY};
    curl_easy_setopt(handle, CURLOPT_CAINFO_BLOB, &blob);
    curl_easy_setopt(handle, CURLOPT_CAPATH, nullptr);  // or the platform's roots still count
  }
}

HttpClient::HttpClient() : multi_(curl_multi_init()) {}

HttpClient::~HttpClient() {
  for (Transfer& transfer : transfers_) curl_multi_remove_handle(multi_, transfer.easy.get());
  transfers_.clear();
  curl_multi_cleanup(multi_);
}

Future<HttpResponse> HttpClient::send(HttpRequest request) {
  Transfer& transfer = transfers_.emplace_back();
  transfer.request = std::move(request);
  transfer.easy.reset(curl_easy_init());
  transfer.prepare();
  curl_multi_add_handle(multi_, transfer.easy.get());
  return transfer.promise.future();
}

void HttpClient::poll() {
  if (transfers_.empty()) return;
  int running = 0;
  curl_multi_perform(multi_, &running);

  // Whoever is resumed may send, abort or end this client, so all that has come is taken out first.
  std::vector<std::pair<Promise<HttpResponse>, HttpResponse>> finished;
  int left = 0;
  while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
    if (message->msg != CURLMSG_DONE) continue;
    const bool complete = message->data.result == CURLE_OK;
    const auto done = std::ranges::find_if(
        transfers_, [&](const Transfer& transfer) { return transfer.easy.get() == message->easy_handle; });
    HttpResponse response;
    if (complete) {
      long status = 0;
      curl_easy_getinfo(done->easy.get(), CURLINFO_RESPONSE_CODE, &status);
      response = {.status = static_cast<int>(status), .body = std::move(done->answer)};
    } else {
      response.out_of_date = certificate_out_of_date(done->easy.get());
    }
    curl_multi_remove_handle(multi_, done->easy.get());
    finished.emplace_back(std::move(done->promise), std::move(response));
    transfers_.erase(done);
  }
  for (auto& [promise, response] : finished) promise.resolve(std::move(response));
}

void HttpClient::abort_all() {
  std::list<Transfer> aborted = std::exchange(transfers_, {});
  for (Transfer& transfer : aborted) curl_multi_remove_handle(multi_, transfer.easy.get());
  for (Transfer& transfer : aborted) transfer.promise.resolve(HttpResponse{});
}

}  // namespace zrv
