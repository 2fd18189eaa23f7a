#include "backend/http_server.h"

#include <microhttpd.h>
#include <netinet/in.h>
#include <sys/select.h>
#include <sys/socket.h>

#include <algorithm>
#include <vector>

#include "base/text.h"

namespace zrv {

namespace {

// Until the first request is there; clients give up after ten seconds.
constexpr unsigned int GREETING_SECONDS = 10;
// The library may miss that a client has gone in the middle of its request. Players who are there say so
// every 30 seconds.
constexpr unsigned int SILENCE_SECONDS = 60;

}  // namespace

// What the library calls while it reads a request and when it is done with it.
struct HttpServer::Callbacks {
  using Texts = std::map<std::string, std::string, std::less<>>;

  static MHD_Result keep_header(void* to, MHD_ValueKind, const char* name, const char* value) {
    (*static_cast<Texts*>(to))[lower_case(name)] = value ? value : "";
    return MHD_YES;
  }
  static MHD_Result keep_query(void* to, MHD_ValueKind, const char* name, const char* value) {
    (*static_cast<Texts*>(to))[name] = value ? value : "";
    return MHD_YES;
  }

  // Called when the headers are there, for every piece of the body, and at its end.
  static MHD_Result handle(void* server, MHD_Connection* connection, const char* path, const char* method,
                           const char*, const char* piece, size_t* piece_size, void** state) {
    auto* call = static_cast<HttpCall*>(*state);
    if (!call) {
      MHD_set_connection_option(connection, MHD_CONNECTION_OPTION_TIMEOUT, SILENCE_SECONDS);
      static_cast<HttpServer*>(server)->note_sign_of_life(connection);
      call = new HttpCall{.method = method, .path = path};
      *state = call;
      MHD_get_connection_values(connection, MHD_HEADER_KIND, keep_header, &call->headers);
      MHD_get_connection_values(connection, MHD_GET_ARGUMENT_KIND, keep_query, &call->query);
      return MHD_YES;
    }
    if (*piece_size > 0) {
      if (call->body.size() + *piece_size > MAX_BODY) return MHD_NO;
      call->body.append(piece, *piece_size);
      *piece_size = 0;
      return MHD_YES;
    }
    const HttpAnswer answer = static_cast<HttpServer*>(server)->handler_(*call);
    if (answer.status == 0) return MHD_NO;
    MHD_Response* response =
        answer.cut < 0 ? MHD_create_response_from_buffer(
                             answer.body.size(), const_cast<char*>(answer.body.data()), MHD_RESPMEM_MUST_COPY)
                       : MHD_create_response_from_callback(answer.body.size(), PIECE, send_part,
                                                           new HttpAnswer(answer), forget_part);
    MHD_add_response_header(response, "Content-Type", answer.type.c_str());
    for (const auto& [name, value] : answer.headers)
      MHD_add_response_header(response, name.c_str(), value.c_str());
    const MHD_Result result =
        MHD_queue_response(connection, static_cast<unsigned int>(answer.status), response);
    MHD_destroy_response(response);
    return result;
  }

  static constexpr std::size_t PIECE = 16384;
  static ssize_t send_part(void* answer, std::uint64_t at, char* to, std::size_t most) {
    const auto& self = *static_cast<const HttpAnswer*>(answer);
    const auto left = static_cast<std::size_t>(self.cut) - static_cast<std::size_t>(at);
    if (left == 0) return MHD_CONTENT_READER_END_WITH_ERROR;
    return static_cast<ssize_t>(self.body.copy(to, std::min(most, left), static_cast<std::size_t>(at)));
  }
  static void forget_part(void* answer) { delete static_cast<HttpAnswer*>(answer); }

  static void forget(void*, MHD_Connection*, void** state, MHD_RequestTerminationCode) {
    delete static_cast<HttpCall*>(*state);
    *state = nullptr;
  }

  // Called when a client has connected and when he has gone.
  static void greet(void* server, MHD_Connection* connection, void**, MHD_ConnectionNotificationCode what) {
    auto& self = *static_cast<HttpServer*>(server);
    if (what == MHD_CONNECTION_NOTIFY_CLOSED) {
      std::erase(self.clients_, connection);
    } else {
      self.note_sign_of_life(connection);
    }
  }
};

HttpServer::HttpServer(int port, Handler handler, const std::string& certificate, const std::string& key)
    : handler_(std::move(handler)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  std::vector<MHD_OptionItem> options{{MHD_OPTION_SOCK_ADDR, 0, &address},
                                      {MHD_OPTION_CONNECTION_TIMEOUT, GREETING_SECONDS, nullptr}};
  if (!certificate.empty()) {
    options.push_back({MHD_OPTION_HTTPS_MEM_CERT, 0, const_cast<char*>(certificate.c_str())});
    options.push_back({MHD_OPTION_HTTPS_MEM_KEY, 0, const_cast<char*>(key.c_str())});
  }
  options.push_back({MHD_OPTION_END, 0, nullptr});
  // Not with MHD_USE_EPOLL: the library would keep the processor busy while the rest of a TLS greeting is
  // missing.
  const unsigned int flags = certificate.empty() ? MHD_NO_FLAG : MHD_USE_TLS;
  daemon_ = MHD_start_daemon(flags, 0, nullptr, nullptr, Callbacks::handle, this, MHD_OPTION_NOTIFY_COMPLETED,
                             Callbacks::forget, nullptr, MHD_OPTION_NOTIFY_CONNECTION, Callbacks::greet, this,
                             MHD_OPTION_ARRAY, options.data(), MHD_OPTION_END);
}

HttpServer::~HttpServer() {
  if (daemon_) MHD_stop_daemon(daemon_);
}

int HttpServer::port() const {
  const MHD_DaemonInfo* info = daemon_ ? MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_BIND_PORT) : nullptr;
  return info ? info->port : 0;
}

void HttpServer::note_sign_of_life(MHD_Connection* client) {
  std::erase(clients_, client);
  clients_.push_back(client);
  if (clients_.size() <= MAX_CLIENTS) return;
  const auto* silent = MHD_get_connection_info(clients_.front(), MHD_CONNECTION_INFO_CONNECTION_FD);
  ::shutdown(silent->connect_fd, SHUT_RDWR);
  clients_.erase(clients_.begin());
}

bool HttpServer::poll(std::int64_t wait_ms) {
  if (!daemon_) return false;
  MHD_UNSIGNED_LONG_LONG library_ms = 0;
  if (MHD_get_timeout(daemon_, &library_ms) == MHD_YES)
    wait_ms = std::min(wait_ms, static_cast<std::int64_t>(library_ms));
  fd_set readable, writable, broken;
  for (fd_set* set : {&readable, &writable, &broken}) FD_ZERO(set);
  int highest = 0;
  MHD_get_fdset(daemon_, &readable, &writable, &broken, &highest);
  timeval wait{wait_ms / 1000, wait_ms % 1000 * 1000};
  ::select(highest + 1, &readable, &writable, &broken, &wait);
  MHD_run_from_select(daemon_, &readable, &writable, &broken);
  return MHD_get_timeout(daemon_, &library_ms) == MHD_YES && library_ms == 0;
}

}  // namespace zrv
