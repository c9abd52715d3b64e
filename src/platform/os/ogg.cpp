#include "platform/os/ogg.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisenc.h>
#include <vorbis/vorbisfile.h>

#include <cmath>
#include <cstring>

#include "platform/os/files.h"

namespace {
/// The encoder and all its parts, made and freed together.
struct Encoder {
  vorbis_info info;
  vorbis_comment comment;
  vorbis_dsp_state dsp;
  vorbis_block block;
  ogg_stream_state stream;
  std::string out;
  bool good;

  Encoder(int rate, float quality) {
    vorbis_info_init(&info);
    vorbis_comment_init(&comment);
    good = vorbis_encode_init_vbr(&info, 1, rate, quality) == 0;
    if (!good) return;
    vorbis_analysis_init(&dsp, &info);
    vorbis_block_init(&dsp, &block);
    ogg_stream_init(&stream, 1);
    ogg_packet head[3];
    vorbis_analysis_headerout(&dsp, &comment, &head[0], &head[1], &head[2]);
    for (auto& packet : head) ogg_stream_packetin(&stream, &packet);
    for (ogg_page page; ogg_stream_flush(&stream, &page);) add(page);
  }
  Encoder(const Encoder&) = delete;
  ~Encoder() {
    if (good) {
      ogg_stream_clear(&stream);
      vorbis_block_clear(&block);
      vorbis_dsp_clear(&dsp);
    }
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
  }
  void add(const ogg_page& page) {
    out.append(reinterpret_cast<char*>(page.header), size_t(page.header_len));
    out.append(reinterpret_cast<char*>(page.body), size_t(page.body_len));
  }
  void encode(std::span<const std::int16_t> samples) {  // an empty span ends the recording
    float** buffer = vorbis_analysis_buffer(&dsp, int(samples.size()));
    for (size_t i = 0; i < samples.size(); ++i) buffer[0][i] = float(samples[i]) / 32768;
    vorbis_analysis_wrote(&dsp, int(samples.size()));
    while (vorbis_analysis_blockout(&dsp, &block) == 1) {
      vorbis_analysis(&block, nullptr);
      vorbis_bitrate_addblock(&block);
      for (ogg_packet packet; vorbis_bitrate_flushpacket(&dsp, &packet);) {
        ogg_stream_packetin(&stream, &packet);
        for (ogg_page page; ogg_stream_pageout(&stream, &page);) add(page);
      }
    }
  }
};
}  // namespace

bool pcm2ogg(const std::filesystem::path& pcm, const std::filesystem::path& ogg, int sampleRate, float quality) {
  const auto recording = Files::readAt(pcm);
  if (!recording) return false;
  std::vector<std::int16_t> samples(recording->size() / 2);
  std::memcpy(samples.data(), recording->data(), samples.size() * 2);
  Encoder encoder(sampleRate, quality);
  if (!encoder.good) return false;
  for (std::span<const std::int16_t> rest = samples; !rest.empty();) {
    const size_t count = std::min<size_t>(rest.size(), 4096);
    encoder.encode(rest.first(count));
    rest = rest.subspan(count);
  }
  encoder.encode({});  // ends the recording
  try {
    Files::write(ogg, encoder.out);
  } catch (const Error&) { return false; }
  return true;
}

static constexpr double faint = 0.003;  // a moment that is less loud counts as silent

/// How loud the music is in the quarter of a second from that moment on, 0 to 1.
static double loudnessAt(OggVorbis_File& music, double seconds) {
  const long enough = ov_info(&music, -1)->rate / 4;
  double power = 0;
  long heard = 0;
  ov_time_seek(&music, seconds);
  for (float** sides = nullptr; heard < enough;) {
    const long got = ov_read_float(&music, &sides, 4096, nullptr);
    if (got <= 0) break;
    for (const float s : std::span(sides[0], size_t(got))) power += double(s) * double(s);
    heard += got;
  }
  return heard ? std::sqrt(power / double(heard)) : 0;
}
/// Finds the place between a silent and an audible moment where silence ends or begins. It halves the way between them, as reading all of
/// it would take long.
static double findEdge(OggVorbis_File& music, double silent, double audible) {
  constexpr double exact = 0.5;  // seconds
  while (std::abs(silent - audible) > exact) {
    const double middle = (audible + silent) / 2;
    if (loudnessAt(music, middle) < faint)
      silent = middle;
    else
      audible = middle;
  }
  return silent;
}
/// Where the music really begins. Some pieces have a few notes, then a rest of seconds, as if the sound had failed: they begin behind that
/// rest.
static double afterEarlyRest(OggVorbis_File& music, double firstNote, double length) {
  constexpr double early = 48, step = 1.5, noticed = 4;  // seconds; noticed: a longer rest is one that players notice
  double lastHeard = firstNote;
  double begin = firstNote;
  for (double at = firstNote; at < std::min(early, length / 2); at += step) {
    if (loudnessAt(music, at) < faint) continue;
    if (at - lastHeard > noticed) begin = at - step;
    lastHeard = at;
  }
  return begin;
}
AudiblePart findAudible(const std::filesystem::path& ogg) {
  constexpr double longestStart = 4, longestEnd = 32;  // seconds of silence
  OggVorbis_File music;
  if (ov_fopen(ogg.c_str(), &music) != 0) return {};
  const double length = ov_time_total(&music, -1);
  const double firstNote = findEdge(music, 0, std::min(length, longestStart));
  const AudiblePart part{.from = afterEarlyRest(music, firstNote, length),
                         .to = findEdge(music, length, std::max(0., length - longestEnd))};
  ov_clear(&music);
  return part;
}
