// HTTP requests that run beside the program: poll() moves them on, a task waits for the answer.
#pragma once

#include <cstdint>
#include <list>
#include <string>
#include <string_view>
#include <vector>

#include "base/promise.h"

namespace zrv {

struct HttpRequest {
  std::string method = "GET";
  std::string url;
  std::vector<std::string> headers;  // "Name: value"
  std::string body;                  // not sent with GET
  std::int64_t timeout_ms = 10000;   // for the whole request
  std::size_t max_answer = 65536;    // bytes
  std::string trusted_ca;            // PEM text, in place of the platform's roots; empty: those
};

struct HttpResponse {
  int status = 0;  // 0: no complete answer came
  std::string body;
  bool out_of_date = false;  // none came: by this device's clock the server's certificate is not valid
};

// Follows no redirects and uses no proxy: what a request carries is for the named server only.
class HttpClient {
 public:
  HttpClient();
  ~HttpClient();
  HttpClient(const HttpClient&) = delete;
  HttpClient& operator=(const HttpClient&) = delete;

  Future<HttpResponse> send(HttpRequest request);
  // Call it every frame. Tasks go on inside.
  void poll();
  // Every request in flight fails now, inside the call.
  void abort_all();

 private:
  struct Transfer;

  void* multi_;
  std::list<Transfer> transfers_;
};

}  // namespace zrv
