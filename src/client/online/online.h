// Online play with all that belongs to it, wired together. Made once by whoever runs the program; everybody
// else is handed the parts that he needs.
#pragma once

#include <functional>
#include <string>

#include "base/features.h"
#include "base/main_loop.h"
#include "client/online/account.h"
#include "client/online/app_coordinator.h"
#include "client/online/store.h"
#include "client/online/wardrobe.h"
#include "net/api_client.h"
#include "net/session_store.h"
#include "sim/content.h"

namespace zrv {

// What it needs of the program around it. All outlive it.
struct OnlineServices {
  MainLoop& loop;
  const ZrvContracts& contracts;
  const Content& content;
  Files& files;             // the player's, for cosmetics that only this device knows
  SessionStorage* storage;  // null: online play stops at "secure_storage_unavailable"
  Features features;
  Store::Browser open_browser;
};

struct Online {
  explicit Online(const OnlineServices& services)
      : api(services.loop, services.contracts, services.features),
        session_store(services.storage, services.contracts, services.loop.clock()),
        flow(services.loop, services.contracts, services.content, api, session_store),
        account(flow),
        wardrobe(flow, services.content.cosmetics, services.files, services.features.debug),
        store(flow, wardrobe, services.content.cosmetics, services.open_browser) {}

  ZrvApiClient api;
  ZrvSessionStore session_store;
  ZrvAppCoordinator flow;
  Account account;
  Wardrobe wardrobe;
  Store store;
};

}  // namespace zrv
