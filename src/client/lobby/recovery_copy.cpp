#include "client/lobby/recovery_copy.h"

#include <algorithm>
#include <utility>

#include "base/text.h"

namespace zrv {
namespace {

constexpr std::pair<std::string_view, std::string_view> SENTENCES[] = {
    // The way in
    {"boot_timeout", "The connection took too long. Retry or play local Practice."},
    {"boot_interrupted", "The connection was interrupted. Retry or play local Practice."},
    {"unavailable", "Online play is not available right now. Retry in a minute, or play local Practice."},
    {"wrong_date",
     "By this device's date the connection can't be trusted. Check date and time, then retry, or play local "
     "Practice."},
    {"maintenance", "Online play is being maintained. Retry later, or play local Practice."},
    {"version_mismatch", "This version can no longer play online. Update the game, then retry."},
    {"invalid_response", "The server's answer made no sense. Retry; if it happens again, update the game."},
    {"invalid_request", "The server did not accept that. Go Back and try again."},
    {"unauthenticated",
     "You are signed out: the account was deleted, or another one signed in on this device. Retry to go on."},
    {"session_revoked", "You were signed out. Retry to sign in again."},
    {"secure_storage_unavailable",
     "This device could not store your account safely. Free some space, then retry."},
    {"demo_restricted", "The demo does not include this. Everything else works on."},
    {"demo_policy_mismatch", "This demo can't play online right now. Retry later, or play local Practice."},
    {"busy", "The last request is still running. Wait a moment, then try again."},
    {"cancelled", "That was cancelled. Try again when you are ready."},
    {"rate_limited", "Too many attempts. Wait a minute and retry."},
    // Rooms
    {"room_unavailable",
     "The room is no longer available to this guest. Return Home or join with a new code."},
    {"invalid_code", "Enter a valid eight-character friend code. The room may have closed."},
    {"room_full", "This room is full. Try another friend code."},
    {"room_playing", "This crew is in a match. Join when it is over."},
    {"forbidden", "You cannot join this room. Try another friend code."},
    {"conflict", "This room changed or you already have a room. Refresh and retry."},
    {"not_found", "That no longer exists. Go Back and try again."},
    // Searches and matches
    {"resume_match_available", "Your previous match may still be available. Resume explicitly or go Back."},
    {"resume_search_available", "A previous search is still pending. Resume explicitly or go Back."},
    {"cancellation_pending",
     "Connection cancelled. Waiting for your old reservation to clear. Retry, or go Back to practice; you "
     "will not be joined automatically."},
    {"match_cancelled",
     "The server connection ended. This match was cancelled without new match rewards. Retry for Home or go "
     "Back to practice."},
    {"server_unavailable", "No game server is free right now. Retry in a minute, or play local Practice."},
    {"reservation_expired", "Your seat in the match was given away. Retry to play a new one."},
    {"seat_conflict", "You are in this match on another device. Leave it there, then retry."},
    {"full", "This match is full. Retry to search for another one."},
    {"disconnected",
     "The connection to the match was lost. You are taken back to your seat if it is still free."},
    {"connection_lost",
     "The connection to the match was lost. Your seat is kept for a short time: reconnect now."},
    {"timeout", "The match did not answer in time. Check your connection, then reconnect or retry."},
    {"reconnect_expired",
     "Your seat in the match is gone, since the connection was away too long. Play a new one."},
    {"played_elsewhere", "You went on with this match in another window or on another device."},
    {"result_pending", "The server is still confirming this match. Try again in a few seconds."},
    // Loading a match
    {"asset_unavailable", "Parts of the game are missing on this device. Install it again, then retry."},
    {"asset_invalid", "Parts of the game are damaged on this device. Install it again, then retry."},
    {"preparation_timeout", "Loading the match took too long. Close other programs, then retry."},
    {"preparation_cancelled", "Loading was cancelled. Retry when you are ready."},
    {"invalid_quality", "The chosen graphics quality can't be used here. Pick another one in the settings."},
};

}  // namespace

std::string friend_recovery_copy(std::string_view code) {
  const auto* known = std::ranges::find(SENTENCES, code, [](const auto& row) { return row.first; });
  if (known != std::end(SENTENCES)) return std::string(known->second);
  std::string words(code);
  bool begins = true;
  for (char& letter : words) {
    if (letter == '_') letter = ' ';
    if (begins) letter = upper_case(letter);
    begins = letter == ' ';
  }
  return words;
}

}  // namespace zrv
