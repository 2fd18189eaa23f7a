#include "assets/sound/ogg.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cassert>

namespace zrv::assets {
namespace {

// The encoder's state, released in the order it asks for.
struct Encoder {
  vorbis_info info{};
  vorbis_comment comment{};
  vorbis_dsp_state dsp{};
  vorbis_block block{};
  ogg_stream_state stream{};

  Encoder(int channels, int rate, double quality) {
    vorbis_info_init(&info);
    [[maybe_unused]] const int set = vorbis_encode_init_vbr(&info, channels, rate, float(quality));
    assert(set == 0);
    vorbis_comment_init(&comment);
    vorbis_analysis_init(&dsp, &info);
    vorbis_block_init(&dsp, &block);
    ogg_stream_init(&stream, 1);
  }
  ~Encoder() {
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&dsp);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
  }
  Encoder(const Encoder&) = delete;
  Encoder& operator=(const Encoder&) = delete;
};

void append(std::vector<std::uint8_t>& file, const ogg_page& page) {
  file.insert(file.end(), page.header, page.header + page.header_len);
  file.insert(file.end(), page.body, page.body + page.body_len);
}

void write_headers(Encoder& encoder, std::vector<std::uint8_t>& file) {
  ogg_packet id, comment, books;
  vorbis_analysis_headerout(&encoder.dsp, &encoder.comment, &id, &comment, &books);
  for (ogg_packet* packet : {&id, &comment, &books}) ogg_stream_packetin(&encoder.stream, packet);
  ogg_page page;
  while (ogg_stream_flush(&encoder.stream, &page)) append(file, page);
}

void write_ready(Encoder& encoder, std::vector<std::uint8_t>& file) {
  while (vorbis_analysis_blockout(&encoder.dsp, &encoder.block) == 1) {
    vorbis_analysis(&encoder.block, nullptr);
    vorbis_bitrate_addblock(&encoder.block);
    ogg_packet packet;
    while (vorbis_bitrate_flushpacket(&encoder.dsp, &packet)) {
      ogg_stream_packetin(&encoder.stream, &packet);
      ogg_page page;
      while (ogg_stream_pageout(&encoder.stream, &page)) append(file, page);
    }
  }
}

}  // namespace

std::vector<std::uint8_t> ogg(std::span<const Samples> channels, double quality, int rate) {
  Encoder encoder(int(channels.size()), rate, quality);
  std::vector<std::uint8_t> file;
  write_headers(encoder, file);
  constexpr std::size_t CHUNK = 4096;
  const std::size_t length = channels[0].size();
  for (std::size_t at = 0; at < length; at += CHUNK) {
    const std::size_t count = std::min(CHUNK, length - at);
    float** buffer = vorbis_analysis_buffer(&encoder.dsp, int(count));
    for (std::size_t c = 0; c < channels.size(); c++)
      std::copy_n(channels[c].begin() + long(at), count, buffer[c]);
    vorbis_analysis_wrote(&encoder.dsp, int(count));
    write_ready(encoder, file);
  }
  vorbis_analysis_wrote(&encoder.dsp, 0);  // the end of the stream
  write_ready(encoder, file);
  ogg_page page;
  while (ogg_stream_flush(&encoder.stream, &page)) append(file, page);
  return file;
}

}  // namespace zrv::assets
