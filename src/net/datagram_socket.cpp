#include "net/datagram_socket.h"

#include <netinet/in.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>

namespace zrv {

namespace {

sockaddr_in to_system(UdpAddress address) {
  sockaddr_in result{};
  result.sin_family = AF_INET;
  result.sin_port = htons(address.port);
  result.sin_addr.s_addr = address.host;
  return result;
}

// What the system is told about one datagram.
struct Envelope {
  sockaddr_in address{};
  iovec bytes{};
};

mmsghdr header_of(Envelope& envelope) {
  mmsghdr header{};
  header.msg_hdr.msg_name = &envelope.address;
  header.msg_hdr.msg_namelen = sizeof envelope.address;
  header.msg_hdr.msg_iov = &envelope.bytes;
  header.msg_hdr.msg_iovlen = 1;
  return header;
}

}  // namespace

void DatagramSocket::send(UdpAddress to, std::span<const std::uint8_t> datagram) {
  outgoing_.push_back({to, datagram.size()});
  outgoing_bytes_.insert(outgoing_bytes_.end(), datagram.begin(), datagram.end());
  if (outgoing_.size() == BATCH) flush();
}

void DatagramSocket::flush() {
  std::array<Envelope, BATCH> envelopes;
  std::array<mmsghdr, BATCH> headers;
  std::uint8_t* at = outgoing_bytes_.data();
  for (std::size_t i = 0; i < outgoing_.size(); ++i) {
    envelopes[i] = {to_system(outgoing_[i].to), {at, outgoing_[i].size}};
    headers[i] = header_of(envelopes[i]);
    at += outgoing_[i].size;
  }
  for (std::size_t sent = 0; sent < outgoing_.size();) {
    const auto left = static_cast<unsigned int>(outgoing_.size() - sent);
    const int count = sendmmsg(socket_, headers.data() + sent, left, MSG_NOSIGNAL);
    // One that can't leave is as good as lost on the way: the layers above repeat it.
    sent += static_cast<std::size_t>(std::max(count, 1));
  }
  outgoing_.clear();
  outgoing_bytes_.clear();
}

std::span<const std::uint8_t> DatagramSocket::receive(UdpAddress& from) {
  for (;;) {
    if (next_ == arrived_) fill();
    if (next_ == arrived_) return {};
    const Incoming& datagram = incoming_[next_++];
    if (datagram.size == 0 || datagram.size > MAX_DATAGRAM) continue;  // none of ours
    from = datagram.from;
    return {datagram.bytes.data(), datagram.size};
  }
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
  for (; static_cast<int>(arrived_) < count; ++arrived_) {
    const sockaddr_in& sender = envelopes[arrived_].address;
    incoming_[arrived_].from = {sender.sin_addr.s_addr, ntohs(sender.sin_port)};
    incoming_[arrived_].size = headers[arrived_].msg_len;  // of the whole datagram, also when cut off
  }
}

}  // namespace zrv
