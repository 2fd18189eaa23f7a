// One function for every request that the backend knows; routes.cpp tells which belongs to which path.
#pragma once

#include "backend/desk.h"

namespace zrv {

using Handler = Reply (*)(Desk&, const Request&);

// --- accounts.cpp
Reply show_config(Desk&, const Request&);
Reply show_policy(Desk&, const Request&);
Reply sign_up_guest(Desk&, const Request&);
Reply refresh_session(Desk&, const Request&);
Reply start_email(Desk&, const Request&);
Reply verify_email(Desk&, const Request&);
Reply claim_name(Desk&, const Request&);
Reply confirm_deletion(Desk&, const Request&);
Reply delete_account(Desk&, const Request&);

// --- profiles.cpp
Reply show_profile(Desk&, const Request&);
Reply save_avatar(Desk&, const Request&);
Reply save_loadout(Desk&, const Request&);
Reply equip_cosmetic(Desk&, const Request&);
Reply unlock_tag(Desk&, const Request&);
Reply upgrade_skin(Desk&, const Request&);
Reply show_heroes(Desk&, const Request&);
Reply choose_hero(Desk&, const Request&);
Reply unlock_hero(Desk&, const Request&);

// --- shop.cpp, orders.cpp
Reply show_store(Desk&, const Request&);
Reply buy_item(Desk&, const Request&);
Reply check_out(Desk&, const Request&);
Reply show_zinq(Desk&, const Request&);
Reply order_zinq(Desk&, const Request&);
Reply show_zinq_order(Desk&, const Request&);
Reply show_crypto(Desk&, const Request&);
Reply order_crypto(Desk&, const Request&);
Reply show_crypto_order(Desk&, const Request&);

// --- rooms.cpp
Reply create_room(Desk&, const Request&);
Reply join_room(Desk&, const Request&);
Reply show_room(Desk&, const Request&);
Reply set_ready(Desk&, const Request&);
Reply change_room(Desk&, const Request&);
Reply leave_room(Desk&, const Request&);
Reply start_room(Desk&, const Request&);
Reply show_room_allocation(Desk&, const Request&);

// --- search.cpp
Reply queue_up(Desk&, const Request&);
Reply show_allocation(Desk&, const Request&);
Reply leave_queue(Desk&, const Request&);
Reply admit(Desk&, const Request&);
Reply show_result(Desk&, const Request&);

// --- servers.cpp
Reply register_server(Desk&, const Request&);
Reply take_heartbeat(Desk&, const Request&);
Reply show_assignment(Desk&, const Request&);
Reply consume_ticket(Desk&, const Request&);
Reply expire_seat(Desk&, const Request&);
Reply take_result(Desk&, const Request&);

// --- offers.cpp
Reply reserve_reward(Desk&, const Request&);
Reply show_reward(Desk&, const Request&);
Reply take_watched_ad(Desk&, const Request&);
Reply show_measurement(Desk&, const Request&);
Reply show_experiment(Desk&, const Request&);
Reply take_events(Desk&, const Request&);

// --- services.cpp
Reply take_presence(Desk&, const Request&);
Reply leave_presence(Desk&, const Request&);
Reply show_statistics(Desk&, const Request&);
Reply take_feedback(Desk&, const Request&);
Reply answer_feedback(Desk&, const Request&);
Reply show_feedback(Desk&, const Request&);
Reply take_report(Desk&, const Request&);
Reply block_player(Desk&, const Request&);

}  // namespace zrv
