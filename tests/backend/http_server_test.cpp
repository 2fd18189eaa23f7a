#include "backend/http_server.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <deque>
#include <string_view>

#include "tools/local/certificates.h"

namespace zrv {
namespace {

// A connection that says what the test wants.
class Visitor {
 public:
  explicit Visitor(const HttpServer& server) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(server.port()));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(::connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
  }
  ~Visitor() { ::close(socket_); }
  Visitor(const Visitor&) = delete;
  Visitor& operator=(const Visitor&) = delete;

  void say(std::string_view text) const { (void)::send(socket_, text.data(), text.size(), MSG_NOSIGNAL); }
  // Whether a request is answered. The connection stays open.
  bool ask(HttpServer& server) const {
    say("GET / HTTP/1.1\r\nHost: localhost\r\n\r\n");
    char answer[512];
    for (int i = 0; i < 1000; ++i) {
      server.poll(1);
      if (::recv(socket_, answer, sizeof answer, MSG_DONTWAIT) > 0) return true;
    }
    return false;
  }
  bool hung_up_on() const {
    char end;
    return ::recv(socket_, &end, 1, MSG_DONTWAIT) == 0;
  }

 private:
  int socket_;
};

const HttpServer::Handler FINE = [](const HttpCall&) { return HttpAnswer{200, "{}"}; };

TEST(HttpServer, WhoOnlyHoldsTheLineKeepsNobodyOut) {
  HttpServer server(0, FINE);
  const Visitor regular(server);
  std::deque<Visitor> idle;
  for (std::size_t i = 0; i < HttpServer::MAX_CLIENTS + 50; ++i) {
    idle.emplace_back(server);
    server.poll();
    if (i % 50 != 0) continue;
    EXPECT_TRUE(regular.ask(server)) << i;
  }
  EXPECT_TRUE(Visitor(server).ask(server));
  EXPECT_TRUE(regular.ask(server));
  EXPECT_TRUE(idle.front().hung_up_on());
}

TEST(HttpServer, WaitsInPeaceForTheRestOfAGreeting) {
  const Certificate authority = make_authority("zorvane test");
  const Certificate own = issue_certificate(authority, "DNS:localhost");
  HttpServer server(0, FINE, own.certificate, own.key);
  const Visitor slow(server);
  slow.say("\x16\x03\x01");
  bool busy = true;
  for (int i = 0; i < 10; ++i) busy = server.poll(1);
  EXPECT_FALSE(busy);
}

}  // namespace
}  // namespace zrv
