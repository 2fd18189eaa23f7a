// What a phone has and a desktop lacks, for trying out the offers in debug builds.
#pragma once

#include "client/offers/debug_ad_network.h"
#include "client/offers/debug_ads.h"
#include "client/offers/debug_platform.h"
#include "client/offers/stand_in_screens.h"
#include "engine/ui/ui_root.h"

namespace zrv {

struct DebugPhone {
  // All of it outlives the phone.
  DebugPhone(MainLoop& loop, Files& files, const ClientConfig& config)
      : ads(files, loop.clock()), network(loop, ads, config) {}

  // Before everything else on the screen.
  void show_on(UiRoot& ui, const Services& services) {
    constexpr int BEFORE_THE_GAME = 80;
    ui.add_layer("Phone", BEFORE_THE_GAME).add<StandInScreens>(services, ads, platform);
  }

  DebugAds ads;
  DebugPlatform platform;
  DebugAdNetwork network;
};

}  // namespace zrv
