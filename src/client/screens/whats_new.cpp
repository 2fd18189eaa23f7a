#include "client/screens/whats_new.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/text.h"
#include "client/device/version.h"
#include "client/update/update_manifest.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"

namespace zrv {
namespace {

constexpr std::size_t SHOWN = 4;

class Notes {
 public:
  Notes(Control& box, const ZrvTextCatalog& texts) : box_(box), texts_(texts) {}

  Label& add(const char* name, std::string text, TextTier tier) {
    auto& label = box_.add<Label>(name, std::move(text), tier);
    label.set_wrap(Wrap::words);
    return label;
  }
  void add(const char* heading, const std::vector<std::string>& entries) {
    if (entries.empty()) return;
    std::string text = upper_case(texts_.message(heading));
    for (const std::string& entry : entries) text += "\n• " + entry;
    add("Notes", std::move(text), TextTier::body);
  }
  void add(const Release& release) {
    Label& title = add("WhatsNewRelease", "v" + release.version + " · " + release.date, TextTier::section);
    title.tags.set("whats_new_release");
    if (!release.summary.empty()) add("Summary", release.summary, TextTier::metadata);
    add("New", release.added);
    add("Changed", release.changed);
    add("Fixed", release.fixed);
    add("Known issues", release.known_issues);
  }

 private:
  Control& box_;
  const ZrvTextCatalog& texts_;
};

}  // namespace

void open_whats_new(const ScreenKit& kit) {
  const Services& services = kit.services;
  services.version.mark_whats_new_seen(services.user_files);
  Box& box = kit.frame.shell(
      "WHAT'S NEW", services.texts.message("You're on {stamp}.", {{"stamp", services.version.stamp()}}));
  const std::vector<Release> releases = read_changelog(services.files);
  Notes notes(box, services.texts);
  for (std::size_t i = 0; i < std::min(SHOWN, releases.size()); ++i) notes.add(releases[i]);
  if (releases.size() > SHOWN)
    notes.add("History",
              services.texts.message("Full history on the website:") + " " +
                  std::string(ZrvUpdateManifest::DEFAULT_CHANGELOG),
              TextTier::metadata);
  kit.frame.fixed_menu_back([&navigator = kit.navigator] { navigator.open("home"); }).grab_focus();
}

}  // namespace zrv
