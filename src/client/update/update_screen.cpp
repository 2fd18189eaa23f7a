#include "client/update/update_screen.h"

#include <algorithm>
#include <cstdio>

#include "client/device/version.h"
#include "client/menu/upkeep.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "engine/ui/slider.h"

namespace zrv {
namespace {

using State = ZrvUpdateFlow::State;

// "12.5", of bytes.
std::string megabytes(std::int64_t bytes) {
  char text[32];
  std::snprintf(text, sizeof text, "%.1f", static_cast<double>(bytes) / 1048576.0);
  return text;
}

}  // namespace

UpdateScreen::UpdateScreen(const ScreenKit& kit, ZrvUpdateFlow& flow, const ZrvUpdateDownloader& downloader,
                           Browser browser)
    : MenuScreen(kit),
      flow_(flow),
      downloader_(downloader),
      browser_(std::move(browser)),
      changes_(flow.changed.connect([this] {
        if (page_ && !page_->going()) open();
      })) {}

void UpdateScreen::check_now() {
  open();
  flow_.check_now();
}

std::string UpdateScreen::subtitle() const {
  const ZrvTextCatalog& texts = services_.texts;
  const std::string stamp = services_.version.stamp();
  if (flow_.state() == State::checking)
    return texts.message("Checking {host} for a newer version…", {{"host", ZrvUpdateManifest::HOST}});
  if (flow_.state() == State::up_to_date)
    return texts.message("You're up to date · {stamp}", {{"stamp", stamp}});
  if (flow_.info().newer && !flow_.info().version.empty())
    return texts.message("Update available — v{version}", {{"version", flow_.info().version}});
  return texts.message("You're on {stamp}.", {{"stamp", stamp}});
}

void UpdateScreen::open() {
  Box& box = frame_.shell("UPDATE", subtitle());
  auto& content = box.add<VBox>("UpdateScreen");
  page_ = content;
  const State state = flow_.state();
  add_way_back();
  if (state == State::up_to_date || (state == State::failed && flow_.error() == "check_failed")) {
    if (state == State::failed) add_error(content);
    button(content, "UpdateCheckAgain", "Check again", [this] { flow_.check_now(); }, true).grab_focus();
  } else if (state != State::checking && flow_.info().newer) {
    add_news(content);
    add_state(content);
    button(content, "UpdateChangelog", "Full changelog", [this] { browser_(flow_.info().changelog_url); });
  }
}

void UpdateScreen::note(Box& box, const char* name, std::string_view text) {
  box.add<Label>(name, services_.texts.message(text)).set_wrap(Wrap::words);
}

Button& UpdateScreen::button(Box& box, const char* name, std::string_view text, ScreenFrame::Action action,
                             bool primary) {
  Button& button = frame_.button(box, text, std::move(action), primary);
  button.set_name(name);
  return button;
}

void UpdateScreen::add_error(Box& box) {
  note(box, "UpdateError", ZrvUpdateFlow::error_text(flow_.error()));
}

void UpdateScreen::add_news(Box& box) {
  const UpdateInfo& info = flow_.info();
  if (!info.summary.empty())
    box.add<Label>("UpdateSummary", info.summary, TextTier::metadata).set_wrap(Wrap::words);
  std::string notes;
  for (const std::string& line : info.notes) notes += (notes.empty() ? "• " : "\n• ") + line;
  if (!notes.empty()) box.add<Label>("UpdateNotes", notes).set_wrap(Wrap::words);
}

void UpdateScreen::add_download(Box& box, std::string_view text) {
  const std::string size = megabytes(flow_.info().size_bytes);
  button(
      box, "UpdateDownload", services_.texts.message(text, {{"size", size}}),
      [this] { flow_.start_download(); }, true)
      .grab_focus();
}

void UpdateScreen::add_progress(Box& box) {
  auto& bar = box.add<ProgressBar>("UpdateProgress");
  bar.track_touch_target({0.0f, 24.0f}, {0.0f, 20.0f});
  auto& text = box.add<Label>("UpdateProgressText", "", TextTier::metadata);
  text.add<Upkeep>([this, &bar, &text] {
    const std::int64_t total = std::max<std::int64_t>(1, downloader_.total());
    bar.set_value(100.0f * static_cast<float>(downloader_.received()) / static_cast<float>(total));
    text.set_text(services_.texts.message(
        "{done} of {total} MB",
        {{"done", megabytes(downloader_.received())}, {"total", megabytes(downloader_.total())}}));
  });
  if (auto* page = text.above<Scroll>()) page->scroll_to(text);  // below the news, on a phone
  button(box, "UpdatePause", "Pause download", [this] { flow_.pause(); });
  button(box, "UpdateCancel", "Cancel download", [this] { flow_.cancel(); });
}

void UpdateScreen::add_state(Box& box) {
  const ZrvTextCatalog& texts = services_.texts;
  const auto install = [this] { flow_.install(); };
  switch (flow_.state()) {
    case State::website:
      note(box, "UpdateWebsiteNote",
           texts.message("Get it from the download page on {host}.", {{"host", ZrvUpdateManifest::HOST}}));
      button(
          box, "UpdateWebsite", "Open download page",
          [this] { browser_(std::string(ZrvUpdateManifest::DOWNLOAD_URL)); }, true)
          .grab_focus();
      break;
    case State::available:
      return add_download(box, "Download update · {size} MB");
    case State::paused:
      return add_download(box, "Resume download · {size} MB");
    case State::failed:
      add_error(box);
      return add_download(box, "Try again");
    case State::downloading:
      return add_progress(box);
    case State::ready:
      note(box, "UpdateReady", "Downloaded and checked. Android will ask you to confirm the install.");
      button(box, "UpdateInstall", "Install update", install, true).grab_focus();
      break;
    case State::needs_permission:
      note(box, "UpdatePermission",
           "Android needs your OK to install updates from Zorvane. Open settings, turn on \"Allow from this "
           "source\", then come back and tap Install update.");
      button(
          box, "UpdateOpenSettings", "Open Android settings", [this] { flow_.open_install_settings(); }, true)
          .grab_focus();
      button(box, "UpdateInstall", "Install update", install);
      break;
    case State::installing:
      return note(box, "UpdateInstalling", "Opening the Android installer…");
    default:
      break;
  }
}

}  // namespace zrv
