// A player who is signed in nowhere, for screens that want one.
#pragma once

#include "client/player/player.h"
#include "net/api_client.h"
#include "net/session_store.h"
#include "sim/wire/contracts.h"

namespace zrv {

struct Guest {
  Guest(MainLoop& loop, const Resources& files, const Features& features, SessionStorage* storage = nullptr)
      : contracts(files),
        api(loop, contracts, features),
        sessions(storage, contracts, loop.clock()),
        player({loop, contracts, api, sessions, features, [] { return ClientConfig(); }, {}}) {}

  ZrvContracts contracts;
  ZrvApiClient api;
  ZrvSessionStore sessions;
  Player player;
};

}  // namespace zrv
