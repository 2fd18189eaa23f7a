// The names over the fighters' heads, in their side's colour. The player's own is never there, and of several
// in one place only the one that he looks at. While he lies there he reads who dropped him, and nobody else.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "client/played/played_match.h"
#include "client/services.h"
#include "engine/scene/camera.h"
#include "engine/scene/text3d.h"
#include "sim/rules/modes.h"

namespace zrv {

// "Ace · BLUE", "Nico · RED BOT", "Dre · RED · You"; without teams "Nico · BOT". `own`: the player's own
// fighter.
std::string actor_public_label(const ZrvTextCatalog& texts, Mode mode, const ZrvActor& actor, bool own);
// The same with the nameplate tag that he wears: "Ace · BLUE · [Turf Runner]".
std::string actor_tagged_label(const ZrvTextCatalog& texts, const ZrvMatch& match, const ZrvActor& actor,
                               bool own);
// `tag` is its id; one that nobody knows adds nothing.
std::string with_nameplate_tag(const ZrvTextCatalog& texts, const std::string& player, std::string_view tag);

class NameLabels : public Node3D {
 public:
  // Both outlive it. Stands in the world's origin.
  NameLabels(const Services& services, PlayedMatch& played);

 protected:
  void on_frame(double seconds) override;

 private:
  void add_missing();
  void place(Text3D& label, const ZrvActor& actor, const Camera* camera) const;
  void write(Text3D& label, const ZrvActor& actor) const;

  const ZrvTextCatalog& texts_;
  const PlayedMatch& played_;
  std::map<int, Text3D*> labels_;  // by the fighter's id
  double until_written_ = 0.0;     // seconds
  int killer_ = 0;                 // who dropped the player last; 0: nobody
};

}  // namespace zrv
