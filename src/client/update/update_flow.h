// From a published manifest to a newer game: judges it, has the package fetched, and hands it to the system's
// installer. Without one, the way leads over the website.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/names.h"
#include "client/update/update_downloader.h"

namespace zrv {

class ZrvPlatform;
class ZrvUpdateCheck;

class ZrvUpdateFlow {
 public:
  enum class State : std::uint8_t {
    idle,
    checking,
    up_to_date,
    available,
    paused,
    website,
    downloading,
    ready,
    needs_permission,
    installing,
    failed
  };

  // All of it outlives the flow. `platform` is null where there is none.
  ZrvUpdateFlow(ZrvUpdateCheck& check, ZrvUpdateDownloader& downloader, Files& files,
                const ZrvVersion& running, ZrvPlatform* platform);

  Signal<> changed;
  State state() const { return state_; }
  const std::string& error() const { return error_; }  // why it failed
  const UpdateInfo& info() const { return info_; }

  // Any JSON value; null for a manifest that could not be had.
  void offer(const Json& manifest);
  void check_now();
  void start_download();
  void pause() { downloader_.pause(); }
  void cancel();
  void install();
  void open_install_settings();
  // The player is back from the installer, or from the settings.
  void resumed();

  // Deletes packages that are not newer than the running game.
  void prune_installed();
  static std::string error_text(std::string_view code);

 private:
  void enter(State state, std::string error = "");
  bool can_hand_over() const;
  bool may_install() const;
  void take_outcome(std::string_view outcome);
  Task<> ask();

  ZrvUpdateCheck& check_;
  ZrvUpdateDownloader& downloader_;
  Files& files_;
  const ZrvVersion& running_;
  ZrvPlatform* const platform_;
  UpdateInfo info_;
  State state_ = State::idle;
  std::string error_;
  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
