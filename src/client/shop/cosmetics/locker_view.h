// Nameplate tags: three that a player earns or buys, one of which stands beside his name. Shows as his own
// only what the backend has confirmed, and lets him repeat what got no clear answer before anything else.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "client/menu/menu_screen.h"
#include "client/player/account.h"
#include "client/player/player.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

class ZrvLockerView : MenuScreen, public VBox {
 public:
  // The account outlives the view, which belongs to the player who is signed in now.
  ZrvLockerView(const ScreenKit& kit, Account& account);
  std::string_view type_name() const override { return "ZrvLockerView"; }

  // To the tag that he wears, else to one that he can have. `fallback` is the screen's way back.
  void focus_initial(Control* fallback = nullptr);
  // False when no purchase is being looked through, or its answer is on the way.
  bool cancel_confirmation();
  // Reads the profile anew.
  void refresh();
  bool running() const { return running_; }

 protected:
  void on_ready() override;
  void on_leave() override { tasks_.clear(); }

 private:
  static constexpr std::size_t TAGS = ZrvCosmeticLabels::NAMES.size();
  struct Card {
    std::int64_t price = 0;  // in credits, and the experience that it takes without them; 0: not for sale
    Label* title = nullptr;
    Label* price_text = nullptr;
    Label* alternative = nullptr;
    Label* state = nullptr;
    Button* action = nullptr;
  };
  // A request without a clear answer.
  struct Pending {
    std::string id;
    bool equip = false;
  };
  enum class Standing : std::uint8_t { worn, owned, earned, affordable, locked };

  void build();
  void add_card(Control& box, std::size_t tag);
  void add_review();
  Label& line(Control& box, const char* name, TextTier tier, std::string text = {});
  std::string message(std::string_view text, ZrvTextCatalog::Values values = {}) const {
    return services_.texts.message(text, values);
  }

  // Nothing unless it is this player's.
  const Profile* confirmed_profile() const;
  bool valid() const;
  bool busy() const { return running_ || player_.busy; }
  bool same_player() const { return player_.session_player_id() == player_scope_; }
  std::optional<Pending> find_pending(const Profile* profile) const;
  Standing standing(const Profile& profile, std::size_t tag) const;

  void sync_profile();
  void sync_card(const Profile* profile, std::size_t tag);
  void sync_review(const Profile* profile);

  void choose(std::size_t tag);
  void open_review(std::size_t tag);
  Task<> mutate(std::size_t tag, bool equip);
  Task<> reload();

  Account& account_;
  const std::string player_scope_;
  std::array<Card, TAGS> cards_;
  std::optional<std::size_t> choice_;  // whose purchase is looked through
  std::optional<Pending> pending_;
  bool running_ = false;

  Label* balance_ = nullptr;
  Label* status_ = nullptr;
  Control* items_ = nullptr;
  Control* review_ = nullptr;
  Label* review_price_ = nullptr;
  Label* review_note_ = nullptr;
  Button* confirm_ = nullptr;
  Button* cancel_ = nullptr;
  NodeRef<Control> fallback_;
  Tasks tasks_;
};

}  // namespace zrv
