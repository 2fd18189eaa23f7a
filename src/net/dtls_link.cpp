#include "net/dtls_link.h"

#include <openssl/err.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <openssl/ssl.h>

#include <algorithm>
#include <cstring>
#include <utility>

namespace zrv {

namespace {

// Sessions that one address may have, those that are kept not counted: as many as friends can enter a match
// together.
constexpr std::ptrdiff_t MAX_STRANGERS = 8;
// How long a session is safe from newcomers of the same address: long enough to be admitted.
constexpr std::int64_t TURN_MS = 1000;
constexpr std::size_t MAX_HELD = 4;
// Handshakes that may begin between two calls of maintain(). Each costs the better part of a millisecond, and
// one stranger can ask for thousands a second; whoever is passed over asks again.
constexpr int MAX_HANDSHAKES = 4;
constexpr std::int64_t UNUSED_MS = 10000;
constexpr std::int64_t SILENCE_MS = 600;
constexpr int TAKEN_AT_ONCE = 32;
// Datagrams that have arrived and wait to be read: of one session, and of those who have none.
constexpr std::size_t MAX_WAITING = 512;
constexpr std::size_t MAX_GREETINGS = 256;
// Ethernet's 1500 bytes without the IP and UDP headers.
constexpr int LINK_MTU = 1472;
constexpr int HEADERS = 28;

using Datagram = std::vector<std::uint8_t>;

struct SslDeleter {
  void operator()(SSL* ssl) const { SSL_free(ssl); }
};

}  // namespace

struct DtlsSession {
  std::unique_ptr<SSL, SslDeleter> ssl;
  DatagramSocket* socket = nullptr;
  UdpAddress peer;
  std::deque<Datagram> waiting;            // datagrams that have arrived
  std::span<const std::uint8_t> incoming;  // the datagram that OpenSSL is to read next
  std::vector<Datagram> held;              // to be sent after the handshake
  bool up = false;
  bool ended = false;
  bool kept = false;
  std::int64_t since_ms = 0;
  std::int64_t heard_ms = 0;
  std::int64_t silence_ms = 0;  // how long the last silence was
  std::int64_t silence_end_ms = 0;
};

namespace {

// OpenSSL's view of the socket: writing sends one datagram to the session's peer, reading takes the
// one that was just received for it.

int bio_write(BIO* bio, const char* data, int size) {
  const auto& session = *static_cast<const DtlsSession*>(BIO_get_data(bio));
  session.socket->send(session.peer,
                       {reinterpret_cast<const std::uint8_t*>(data), static_cast<std::size_t>(size)});
  return size;
}

int bio_read(BIO* bio, char* data, int size) {
  auto& session = *static_cast<DtlsSession*>(BIO_get_data(bio));
  BIO_clear_retry_flags(bio);
  if (session.incoming.empty()) {
    BIO_set_retry_read(bio);
    return -1;
  }
  const std::size_t count = std::min(session.incoming.size(), static_cast<std::size_t>(size));
  std::memcpy(data, session.incoming.data(), count);
  session.incoming = {};
  return static_cast<int>(count);
}

long bio_control(BIO*, int command, long, void*) {
  if (command == BIO_CTRL_FLUSH) return 1;
  if (command == BIO_CTRL_DGRAM_GET_MTU_OVERHEAD) return HEADERS;
  if (command == BIO_CTRL_DGRAM_GET_FALLBACK_MTU) return LINK_MTU;  // losses say nothing about sizes
  return 0;
}

const BIO_METHOD* bio_method() {
  static BIO_METHOD* const method = [] {
    BIO_METHOD* made = BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "zrv datagrams");
    BIO_meth_set_write(made, bio_write);
    BIO_meth_set_read(made, bio_read);
    BIO_meth_set_ctrl(made, bio_control);
    return made;
  }();
  return method;
}

// Microseconds until a message of the handshake is sent again. OpenSSL's own second, doubled each time, keeps
// players waiting who come back after a hole in their line. It gives up after twelve.
unsigned int next_repeat(SSL*, unsigned int last) {
  constexpr unsigned int FIRST = 250'000, LONGEST = 1'000'000;
  return last == 0 ? FIRST : std::min(2 * last, LONGEST);
}

std::unique_ptr<DtlsSession> make_session(SSL_CTX* context, DatagramSocket& socket, UdpAddress peer) {
  auto session = std::make_unique<DtlsSession>();
  session->ssl.reset(SSL_new(context));
  session->socket = &socket;
  session->peer = peer;
  BIO* bio = BIO_new(bio_method());
  BIO_set_data(bio, session.get());
  BIO_set_init(bio, 1);
  SSL_set_bio(session->ssl.get(), bio, bio);
  SSL_set_app_data(session->ssl.get(), session.get());
  DTLS_set_link_mtu(session->ssl.get(), LINK_MTU);
  DTLS_set_timer_cb(session->ssl.get(), next_repeat);
  return session;
}

constexpr unsigned int COOKIE_SIZE = 32;

// Nothing is kept between sending a cookie and getting it back: it is computed again.
void compute_cookie(SSL* ssl, unsigned char* cookie) {
  const auto& peer = static_cast<const DtlsSession*>(SSL_get_app_data(ssl))->peer;
  const auto& key =
      *static_cast<const std::array<std::uint8_t, 32>*>(SSL_CTX_get_app_data(SSL_get_SSL_CTX(ssl)));
  std::array<std::uint8_t, 6> text{};
  std::memcpy(text.data(), &peer.host, 4);
  std::memcpy(text.data() + 4, &peer.port, 2);
  unsigned int size = 0;
  HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), text.data(), text.size(), cookie, &size);
}

int generate_cookie(SSL* ssl, unsigned char* cookie, unsigned int* size) {
  compute_cookie(ssl, cookie);
  *size = COOKIE_SIZE;
  return 1;
}

int verify_cookie(SSL* ssl, const unsigned char* cookie, unsigned int size) {
  std::array<unsigned char, COOKIE_SIZE> expected{};
  compute_cookie(ssl, expected.data());
  return size == COOKIE_SIZE && CRYPTO_memcmp(cookie, expected.data(), COOKIE_SIZE) == 0;
}

// The random bytes of an unencrypted ClientHello; empty for every other datagram.
std::span<const std::uint8_t> hello_random(std::span<const std::uint8_t> datagram) {
  constexpr std::size_t RANDOM_AT = 13 + 12 + 2;  // record header, handshake header, version
  const bool hello = datagram.size() >= RANDOM_AT + SSL3_RANDOM_SIZE && datagram[0] == SSL3_RT_HANDSHAKE &&
                     datagram[3] == 0 && datagram[4] == 0 && datagram[13] == SSL3_MT_CLIENT_HELLO;
  return hello ? datagram.subspan(RANDOM_AT, SSL3_RANDOM_SIZE) : std::span<const std::uint8_t>();
}

// A client that lost its session begins again from the same address. A late copy of the message that
// began the present session must not end it.
bool begins_anew(const DtlsSession& session, std::span<const std::uint8_t> datagram) {
  const auto random = hello_random(datagram);
  if (random.empty()) return false;
  std::array<std::uint8_t, SSL3_RANDOM_SIZE> own{};
  SSL_get_client_random(session.ssl.get(), own.data(), own.size());
  return !std::equal(random.begin(), random.end(), own.begin());
}

// Whether it consists of whole records, the encrypted ones with room for their seal. OpenSSL ends the session
// at one without, and looks for it also right behind the header of a record that has another version or is
// too long. Anybody can send such a thing in a player's name.
bool is_sound(std::span<const std::uint8_t> datagram) {
  constexpr std::size_t HEADER = 13;
  while (datagram.size() >= HEADER) {
    const bool ours = datagram[1] == DTLS1_2_VERSION >> 8 && datagram[2] == (DTLS1_2_VERSION & 0xff);
    const bool encrypted = datagram[3] != 0 || datagram[4] != 0;
    const std::size_t size = std::size_t{256} * datagram[11] + datagram[12];
    if (!ours || HEADER + size > datagram.size() || (encrypted && size < DTLS_SEAL)) return false;
    datagram = datagram.subspan(HEADER + size);
  }
  return datagram.empty();
}

// OpenSSL would take errors that others have left behind for this session's. Looking for them costs less than
// clearing.
void forget_errors() {
  if (ERR_peek_error() != 0) ERR_clear_error();
}

bool can_continue(const DtlsSession& session, int result) {
  const int error = SSL_get_error(session.ssl.get(), result);
  return error == SSL_ERROR_WANT_READ || error == SSL_ERROR_WANT_WRITE;
}

void write_plain(const DtlsSession& session, std::span<const std::uint8_t> plain) {
  SSL_write(session.ssl.get(), plain.data(), static_cast<int>(plain.size()));
}

// True once the handshake is done.
bool drive(DtlsSession& session) {
  if (session.up || session.ended) return session.up && !session.ended;
  forget_errors();
  const int result = SSL_do_handshake(session.ssl.get());
  if (result != 1) {
    session.ended = !can_continue(session, result);
    return false;
  }
  session.up = true;
  for (const Datagram& plain : session.held) write_plain(session, plain);
  session.held.clear();
  return true;
}

int read_plain(DtlsSession& session, std::span<std::uint8_t> plain) {
  forget_errors();
  const int result = SSL_read(session.ssl.get(), plain.data(), static_cast<int>(plain.size()));
  if (result > 0) return result;
  if (!can_continue(session, result)) session.ended = true;
  return 0;
}

void note_arrival(DtlsSession& session, std::int64_t now_ms) {
  const std::int64_t silence = now_ms - std::exchange(session.heard_ms, now_ms);
  if (silence < SILENCE_MS) return;
  session.silence_ms = silence;
  session.silence_end_ms = now_ms;
}

void say_goodbye(const DtlsSession& session) {
  if (session.up && !session.ended) SSL_shutdown(session.ssl.get());
}

}  // namespace

DtlsLink::DtlsLink(int socket, bool server, TlsContext context, std::string hostname)
    : socket_(socket), server_(server), hostname_(std::move(hostname)), context_(std::move(context)) {
  if (!server_) return;
  RAND_bytes(cookie_key_.data(), static_cast<int>(cookie_key_.size()));
  SSL_CTX_set_app_data(context_.get(), &cookie_key_);
  SSL_CTX_set_cookie_generate_cb(context_.get(), generate_cookie);
  SSL_CTX_set_cookie_verify_cb(context_.get(), verify_cookie);
  renew_listener();
}

DtlsLink::~DtlsLink() {
  for (const auto& session : sessions_) say_goodbye(*session);
  flush();
}

std::unique_ptr<DtlsLink> DtlsLink::serve(int socket, const std::string& key,
                                          const std::string& certificate) {
  TlsContext context = make_server_context(key, certificate);
  if (!context) return nullptr;
  return std::unique_ptr<DtlsLink>(new DtlsLink(socket, true, std::move(context), ""));
}

std::unique_ptr<DtlsLink> DtlsLink::join(int socket, const std::string& hostname, const std::string& trust) {
  TlsContext context = make_client_context(trust);
  if (!context) return nullptr;
  return std::unique_ptr<DtlsLink>(new DtlsLink(socket, false, std::move(context), hostname));
}

DtlsSession* DtlsLink::find(UdpAddress address) const {
  for (const auto& session : sessions_) {
    if (session->peer == address) return session.get();
  }
  return nullptr;
}

DtlsSession& DtlsLink::start_client_session(UdpAddress server) {
  auto session = make_session(context_.get(), socket_, server);
  session->since_ms = session->heard_ms = now_ms_;
  SSL* ssl = session->ssl.get();
  SSL_set_connect_state(ssl);
  X509_VERIFY_PARAM* check = SSL_get0_param(ssl);
  if (X509_VERIFY_PARAM_set1_ip_asc(check, hostname_.c_str()) != 1) {
    X509_VERIFY_PARAM_set1_host(check, hostname_.c_str(), hostname_.size());
    SSL_set_tlsext_host_name(ssl, hostname_.c_str());
  }
  return *sessions_.emplace_back(std::move(session));
}

void DtlsLink::renew_listener() {
  listener_ = make_session(context_.get(), socket_, {});
  SSL_set_accept_state(listener_->ssl.get());
}

void DtlsLink::greet(UdpAddress from, std::span<const std::uint8_t> datagram) {
  listener_->peer = from;
  listener_->incoming = datagram;
  forget_errors();
  const std::unique_ptr<BIO_ADDR, void (*)(BIO_ADDR*)> ignored(BIO_ADDR_new(), BIO_ADDR_free);
  const int proved = DTLSv1_listen(listener_->ssl.get(), ignored.get());
  listener_->incoming = {};
  if (proved != 1) return;
  if (handshakes_ < MAX_HANDSHAKES) begin_server_session();
  renew_listener();
}

// Whoever has the most sessions that are not kept gives one up, the oldest. So a single address can't keep
// the others out, and behind it newcomers still get their turn.
bool DtlsLink::make_room(std::uint32_t host) {
  const auto strangers = [&](std::uint32_t from) {
    return std::ranges::count_if(sessions_, [&](const auto& s) { return !s->kept && s->peer.host == from; });
  };
  std::uint32_t giver = host;
  if (strangers(host) < MAX_STRANGERS) {
    if (sessions_.size() < MAX_SESSIONS) return true;
    for (const auto& session : sessions_)
      if (strangers(session->peer.host) > strangers(giver)) giver = session->peer.host;
  }
  const auto oldest =
      std::ranges::find_if(sessions_, [&](const auto& s) { return !s->kept && s->peer.host == giver; });
  if (oldest == sessions_.end()) return false;
  if (giver == host && now_ms_ - (*oldest)->since_ms < TURN_MS) return false;
  say_goodbye(**oldest);
  replaced_.push_back((*oldest)->peer);
  sessions_.erase(oldest);
  return true;
}

void DtlsLink::begin_server_session() {
  const auto same = [&](const auto& session) { return session->peer == listener_->peer; };
  if (std::erase_if(sessions_, same) > 0) replaced_.push_back(listener_->peer);
  if (!make_room(listener_->peer.host)) return;
  ++handshakes_;
  listener_->since_ms = listener_->heard_ms = now_ms_;
  drive(*sessions_.emplace_back(std::move(listener_)));
}

void DtlsLink::send(UdpAddress to, std::span<const std::uint8_t> plain) {
  DtlsSession* session = find(to);
  if (!session && !server_) session = &start_client_session(to);
  if (!session || session->ended) return;
  if (drive(*session)) {
    write_plain(*session, plain);
  } else if (session->held.size() < MAX_HELD) {
    session->held.emplace_back(plain.begin(), plain.end());
  }
}

int DtlsLink::receive(UdpAddress& from, std::span<std::uint8_t> plain) {
  // One datagram may have brought several messages.
  if (DtlsSession* last = find(last_reader_);
      last && last->up && !last->ended && SSL_has_pending(last->ssl.get())) {
    from = last_reader_;
    if (const int size = read_plain(*last, plain); size > 0) return size;
  }
  while (DtlsSession* session = next_sender()) {
    const Datagram datagram = std::move(session->waiting.front());
    session->waiting.pop_front();
    if (session->ended || (session->up && !is_sound(datagram))) continue;
    from = last_reader_ = session->peer;
    note_arrival(*session, now_ms_);
    session->incoming = datagram;
    const int size = drive(*session) ? read_plain(*session, plain) : 0;
    session->incoming = {};
    if (size > 0) return size;
  }
  for (; !greetings_.empty(); greetings_.pop_front())
    greet(greetings_.front().first, greetings_.front().second);
  return socket_.broken() ? -1 : 0;
}

bool DtlsLink::take_in() {
  for (int i = 0; i < TAKEN_AT_ONCE; ++i) {
    UdpAddress from;
    const auto arrived = socket_.receive(from);
    if (!arrived) return false;
    const std::span datagram = *arrived;
    if (datagram.empty()) continue;
    DtlsSession* session = find(from);
    if (server_ && (!session || begins_anew(*session, datagram))) {
      if (greetings_.size() < MAX_GREETINGS && !hello_random(datagram).empty())
        greetings_.emplace_back(from, Datagram(datagram.begin(), datagram.end()));
    } else if (session && session->waiting.size() < MAX_WAITING) {
      session->waiting.emplace_back(datagram.begin(), datagram.end());
    }
  }
  return true;
}

DtlsSession* DtlsLink::next_sender() {
  const auto after_last = std::ranges::find(sessions_, last_reader_, [](const auto& s) { return s->peer; });
  const auto begin = static_cast<std::size_t>(after_last - sessions_.begin()) + 1;
  for (std::size_t i = 0; i < sessions_.size(); ++i) {
    DtlsSession& session = *sessions_[(begin + i) % sessions_.size()];
    if (!session.waiting.empty()) return &session;
  }
  return nullptr;
}

void DtlsLink::keep(UdpAddress peer, bool kept) {
  if (DtlsSession* session = find(peer)) session->kept = kept;
}

std::int64_t DtlsLink::held_up_ms(UdpAddress from, std::int64_t since_ms) const {
  const DtlsSession* session = find(from);
  return session && session->silence_end_ms >= since_ms ? session->silence_ms : 0;
}

void DtlsLink::maintain(std::int64_t now_ms, const std::function<bool(UdpAddress)>& in_use) {
  now_ms_ = now_ms;
  handshakes_ = 0;
  std::erase_if(sessions_, [&](const auto& session) {
    if (now_ms - session->since_ms < UNUSED_MS || in_use(session->peer)) return false;
    say_goodbye(*session);
    return true;
  });
  for (const auto& session : sessions_) {
    if (!session->up && !session->ended && DTLSv1_handle_timeout(session->ssl.get()) < 0)
      session->ended = true;
  }
}

std::vector<UdpAddress> DtlsLink::take_ended() {
  std::vector<UdpAddress> ended = std::exchange(replaced_, {});
  std::erase_if(sessions_, [&](const auto& session) {
    if (session->ended) ended.push_back(session->peer);
    return session->ended;
  });
  return ended;
}

}  // namespace zrv
