// A download that comes piece by piece, as fast as it is taken: nothing of it is held here.
#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace zrv {

// For tests: where the site's address leads, and who vouches for it there.
struct HttpDetour {
  std::string connect_to;  // "site:443:127.0.0.1:8443"
  std::string trusted_ca;  // PEM text
};

class HttpStream {
 public:
  // Answers false to end it.
  using Sink = std::function<bool(std::string_view piece)>;
  enum class State { running, complete, failed };

  // Follows no redirects and unpacks nothing.
  HttpStream(const std::string& url, const std::vector<std::string>& headers, Sink sink,
             const HttpDetour& detour = {});
  ~HttpStream();
  HttpStream(const HttpStream&) = delete;
  HttpStream& operator=(const HttpStream&) = delete;

  // Takes what has come, `most` bytes and a piece at most. Call it every frame.
  void poll(std::size_t most);
  // `complete` only when all bytes have come that the answer announced.
  State state() const;
  int status() const;                               // of HTTP; 0 before there is one
  bool answered() const;                            // all headers are there
  std::string header(std::string_view name) const;  // any case; empty: none

 private:
  struct Transfer;
  std::unique_ptr<Transfer> transfer_;
};

}  // namespace zrv
