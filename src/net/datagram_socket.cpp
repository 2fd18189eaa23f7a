#include "net/datagram_socket.h"

#include <netinet/in.h>
#include <netinet/udp.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <utility>

namespace zrv {

namespace {

sockaddr_in to_system(UdpAddress address) {
  sockaddr_in result{};
  result.sin_family = AF_INET;
  result.sin_port = htons(address.port);
  result.sin_addr.s_addr = address.host;
  return result;
}

// What the system is told about one datagram, or about several in a row that it splits by itself. Each would
// cost it as much as all of them.
struct Envelope {
  sockaddr_in address{};
  iovec bytes{};  // of a single one
  alignas(cmsghdr) std::array<std::uint8_t, CMSG_SPACE(sizeof(std::uint16_t))> split_into{};
};

mmsghdr header_of(Envelope& envelope) {
  mmsghdr header{};
  header.msg_hdr.msg_name = &envelope.address;
  header.msg_hdr.msg_namelen = sizeof envelope.address;
  header.msg_hdr.msg_iov = &envelope.bytes;
  header.msg_hdr.msg_iovlen = 1;
  return header;
}

void split(Envelope& envelope, mmsghdr& header, std::size_t size) {
  header.msg_hdr.msg_control = envelope.split_into.data();
  header.msg_hdr.msg_controllen = envelope.split_into.size();
  cmsghdr* note = CMSG_FIRSTHDR(&header.msg_hdr);
  note->cmsg_level = SOL_UDP;
  note->cmsg_type = UDP_SEGMENT;
  note->cmsg_len = CMSG_LEN(sizeof(std::uint16_t));
  const auto length = static_cast<std::uint16_t>(size);
  std::memcpy(CMSG_DATA(note), &length, sizeof length);
}

}  // namespace

void DatagramSocket::send(UdpAddress to, std::span<const std::uint8_t> datagram) {
  outgoing_.push_back({to, outgoing_bytes_.size(), datagram.size()});
  outgoing_bytes_.insert(outgoing_bytes_.end(), datagram.begin(), datagram.end());
  if (outgoing_.size() == MOST_WAITING) flush();
}

// How many of the first go to one address and are equally long, but for the last, which may be shorter.
std::size_t DatagramSocket::alike(std::span<const Outgoing> datagrams) const {
  constexpr std::size_t MOST = 32;  // the system takes 64 KB at once
  const Outgoing& first = datagrams.front();
  std::size_t count = 1;
  while (splits_ && count < std::min(datagrams.size(), MOST) && datagrams[count - 1].size == first.size &&
         datagrams[count].to == first.to && datagrams[count].size <= first.size)
    ++count;
  return count;
}

// ENet sends to everybody in turn, one datagram at a time.
void DatagramSocket::flush() {
  if (outgoing_.empty()) return;
  std::ranges::stable_sort(outgoing_, {},
                           [](const Outgoing& one) { return std::pair(one.to.host, one.to.port); });
  std::array<iovec, MOST_WAITING> bytes;
  std::array<Envelope, MOST_WAITING> envelopes;
  std::array<mmsghdr, MOST_WAITING> headers;
  std::size_t prepared = 0;
  for (std::size_t i = 0; i < outgoing_.size(); ++prepared) {
    const std::span together = std::span(outgoing_).subspan(i).first(alike(std::span(outgoing_).subspan(i)));
    Envelope& envelope = envelopes[prepared];
    envelope.address = to_system(together[0].to);
    headers[prepared] = header_of(envelope);
    headers[prepared].msg_hdr.msg_iov = &bytes[i];
    headers[prepared].msg_hdr.msg_iovlen = together.size();
    if (together.size() > 1) split(envelope, headers[prepared], together[0].size);
    for (const Outgoing& one : together) bytes[i++] = {outgoing_bytes_.data() + one.at, one.size};
  }
  for (std::size_t sent = 0; sent < prepared;) {
    const auto left = static_cast<unsigned int>(prepared - sent);
    const int count = sendmmsg(socket_, headers.data() + sent, left, MSG_NOSIGNAL);
    // A datagram that can't leave is as good as lost on the way: the layers above repeat it.
    if (count < 1 && headers[sent].msg_hdr.msg_control) splits_ = false;
    sent += static_cast<std::size_t>(std::max(count, 1));
  }
  outgoing_.clear();
  outgoing_bytes_.clear();
}

std::optional<std::span<const std::uint8_t>> DatagramSocket::receive(UdpAddress& from) {
  if (next_ == arrived_ && !std::exchange(emptied_, false)) fill();
  if (next_ == arrived_) return std::nullopt;
  const Incoming& datagram = incoming_[next_++];
  from = datagram.from;
  return std::span(datagram.bytes).first(datagram.size > MAX_DATAGRAM ? 0 : datagram.size);
}

void DatagramSocket::fill() {
  incoming_.resize(BATCH);
  next_ = arrived_ = 0;
  std::array<Envelope, BATCH> envelopes;
  std::array<mmsghdr, BATCH> headers;
  for (std::size_t i = 0; i < BATCH; ++i) {
    envelopes[i].bytes = {incoming_[i].bytes.data(), MAX_DATAGRAM};
    headers[i] = header_of(envelopes[i]);
  }
  int count = 0;
  do {
    count = recvmmsg(socket_, headers.data(), BATCH, MSG_DONTWAIT | MSG_TRUNC, nullptr);
  } while (count < 0 && (errno == EINTR || errno == ECONNREFUSED));
  broken_ = count < 0 && errno != EAGAIN && errno != EWOULDBLOCK;
  emptied_ = count > 0 && static_cast<std::size_t>(count) < BATCH;
  for (; static_cast<int>(arrived_) < count; ++arrived_) {
    const sockaddr_in& sender = envelopes[arrived_].address;
    incoming_[arrived_].from = {sender.sin_addr.s_addr, ntohs(sender.sin_port)};
    incoming_[arrived_].size = headers[arrived_].msg_len;  // of the whole datagram, also when cut off
  }
}

}  // namespace zrv
