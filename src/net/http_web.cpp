// The browser's own requests. The page keeps the answers until poll() asks for them.
#include <emscripten.h>

#include <cstdlib>
#include <utility>

#include "net/http.h"

// clang-format off
EM_JS(int, zrv_http_send, (const char* method, const char* url, const char* headers, const char* body,
                           double timeout_ms, double max_answer), {
  const calls = Module.zrvCalls = Module.zrvCalls || { next: 1 };
  const id = calls.next++;
  const call = calls[id] = { status: -1, text: "", stop: new AbortController() };
  const timer = setTimeout(() => call.stop.abort(), timeout_ms);
  const verb = UTF8ToString(method);
  const lines = UTF8ToString(headers).split("\n").filter(Boolean).map(line => {
    const at = line.indexOf(":");
    return [line.slice(0, at), line.slice(at + 1).trim()];
  });
  const options = { method: verb, headers: lines, redirect: "error", credentials: "omit", cache: "no-store",
                    signal: call.stop.signal };
  if (verb !== "GET") options.body = UTF8ToString(body);
  fetch(UTF8ToString(url), options)
    .then(answer => answer.text().then(text => {
      const whole = lengthBytesUTF8(text) <= max_answer;
      call.text = whole ? text : "";
      call.status = whole ? answer.status : 0;
    }))
    .catch(() => { call.status = 0; })
    .finally(() => clearTimeout(timer));
  return id;
});
// -1 while there is no answer.
EM_JS(int, zrv_http_status, (int id), { return Module.zrvCalls[id].status; });
// To be freed by the caller. Forgets the call.
EM_JS(char*, zrv_http_take, (int id), {
  const call = Module.zrvCalls[id];
  delete Module.zrvCalls[id];
  call.stop.abort();
  return allocateUTF8(call.text);
});
// clang-format on

namespace zrv {

struct HttpClient::Transfer {
  int id = 0;
  Promise<HttpResponse> promise;

  std::string take() const {
    char* text = zrv_http_take(id);
    std::string copy = text;
    std::free(text);
    return copy;
  }
};

HttpClient::HttpClient() : multi_(nullptr) {
  static_cast<void>(multi_);  // of the native client
}

HttpClient::~HttpClient() {
  for (const Transfer& transfer : transfers_) transfer.take();
}

Future<HttpResponse> HttpClient::send(HttpRequest request) {
  std::string headers;
  for (const std::string& header : request.headers) headers += header + "\n";
  Transfer& transfer = transfers_.emplace_back();
  transfer.id =
      zrv_http_send(request.method.c_str(), request.url.c_str(), headers.c_str(), request.body.c_str(),
                    static_cast<double>(request.timeout_ms), static_cast<double>(request.max_answer));
  return transfer.promise.future();
}

void HttpClient::poll() {
  std::vector<std::pair<Promise<HttpResponse>, HttpResponse>> finished;
  for (auto at = transfers_.begin(); at != transfers_.end();) {
    const int status = zrv_http_status(at->id);
    if (status < 0) {
      ++at;
      continue;
    }
    finished.emplace_back(std::move(at->promise), HttpResponse{status, at->take()});
    at = transfers_.erase(at);
  }
  for (auto& [promise, response] : finished) promise.resolve(std::move(response));
}

void HttpClient::abort_all() {
  std::list<Transfer> aborted = std::exchange(transfers_, {});
  for (const Transfer& transfer : aborted) transfer.take();
  for (Transfer& transfer : aborted) transfer.promise.resolve(HttpResponse{});
}

}  // namespace zrv
