// Fetches a package from the download site, and from nowhere else: on from where an earlier try ended, over a
// few redirects, and never more in one frame than menus can spare.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/task.h"
#include "net/http_stream.h"

namespace zrv {

class MainLoop;
class ZrvVersion;

class ZrvUpdateHttp {
 public:
  static constexpr int MAX_REDIRECTS = 3;
  static constexpr std::int64_t STALL_MS = 30000;
  static constexpr std::size_t BYTES_PER_FRAME = 1048576;

  // `restart`: the site sends all of it, so what was there before is to be dropped. False ends the transfer.
  using Sink = std::function<bool(std::string_view piece, bool restart)>;

  // Both outlive it.
  ZrvUpdateHttp(MainLoop& loop, const ZrvVersion& running, HttpDetour detour = {})
      : loop_(loop), running_(running), detour_(std::move(detour)) {}

  // "ok", or why it ended: "untrusted_url", "network", "size_mismatch", "http_404", "aborted" or
  // "too_many_redirects". `offset`: the bytes that are there already.
  Task<std::string> fetch(std::string url, std::int64_t offset, Sink sink);

  // The first byte that a "content-range" header names; -1 when it names none.
  static std::int64_t range_start(std::string_view value);

 private:
  Task<std::string> fetch_from(std::string url, std::int64_t offset, const Sink& sink, std::string& redirect);

  MainLoop& loop_;
  const ZrvVersion& running_;
  const HttpDetour detour_;
};

}  // namespace zrv
