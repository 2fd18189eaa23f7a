// What nearly everything on the screen needs of the program around it. Handed in whole.
#pragma once

namespace zrv {

class Assets;
class BrandCatalogue;
class Clock;
class Files;
class Fonts;
class LivePresentation;
class MainLoop;
class Resources;
class SoundMixer;
class Sounds;
class ZrvFrameProfile;
class ZrvPlatform;
class ZrvTextCatalog;
class ZrvVersion;
struct Features;

// All of it outlives whoever holds this.
struct Services {
  MainLoop& loop;
  const Clock& clock;  // the loop's
  const Resources& files;
  Files& user_files;  // what this device keeps for its player
  Assets& assets;
  Sounds& sounds;
  SoundMixer& mixer;
  const Fonts& fonts;
  const Features& features;
  const ZrvTextCatalog& texts;
  const ZrvVersion& version;
  const BrandCatalogue& brands;
  ZrvFrameProfile& profile;
  LivePresentation& presentation;
  ZrvPlatform* platform = nullptr;  // null on desktops and in browsers
};

}  // namespace zrv
