// What the program hands to its screens, for tests without a window.
#pragma once

#include "base/features.h"
#include "base/files.h"
#include "base/main_loop.h"
#include "client/device/version.h"
#include "client/menu/brands.h"
#include "client/quality/frame_profile.h"
#include "client/services.h"
#include "client/settings/live_presentation.h"
#include "engine/resources/assets.h"
#include "engine/sound/mixer.h"
#include "engine/sound/sound.h"
#include "engine/text/text_catalog.h"
#include "tests/base/temporary_folder.h"
#include "tests/engine/ui/screen.h"

namespace zrv {

struct TestServices {
  TemporaryFolder folder;
  Files user_files{folder.path()};
  ManualClock clock;
  MainLoop loop{clock};
  Resources files = shipped_resources();
  Features features;
  Assets assets{files};
  Sounds sounds{files};
  SoundMixer mixer;
  ZrvTextCatalog texts;
  ZrvVersion version{files, features};
  BrandCatalogue brands{files, features};
  ZrvFrameProfile profile{loop, features};
  LivePresentation presentation{mixer};
  const Services all = with(loop, user_files);

  // For fixtures that have a loop and a player of their own.
  Services with(MainLoop& other_loop, Files& other_files) {
    return {.loop = other_loop,
            .clock = other_loop.clock(),
            .files = files,
            .user_files = other_files,
            .assets = assets,
            .sounds = sounds,
            .mixer = mixer,
            .fonts = shared_fonts(),
            .features = features,
            .texts = texts,
            .version = version,
            .brands = brands,
            .profile = profile,
            .presentation = presentation};
  }
};

}  // namespace zrv
