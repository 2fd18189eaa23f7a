#include "assets/voice/speech.h"

#include <HTS_engine.h>

#include <atomic>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <thread>

namespace zrv::assets {
namespace {

std::filesystem::path label_file(const std::filesystem::path& scratch, std::size_t index) {
  return scratch / (std::to_string(index) + ".lab");
}

std::string quoted(const std::string& text) {
  std::string out = "\"";
  for (char c : text) {
    if (c == '"' || c == '\\') out += '\\';
    out += c;
  }
  return out + '"';
}

// Festival turns each text into sounds with their neighbourhood and stress; one run does them all.
bool write_labels(const std::vector<Phrase>& phrases, const std::filesystem::path& scratch) {
  const std::filesystem::path script = scratch / "labels.scm";
  std::ofstream out(script);
  // The method that would speak writes the labels instead.
  out << "(voice_cmu_us_slt_arctic_hts)\n"
         "(define label_file \"\")\n"
         "(defSynthType Labels (hts_dump_feats utt hts_feats_list label_file))\n"
         "(Parameter.set 'Synth_Method 'Labels)\n"
         "(define (label file text)\n"
         "  (set! label_file file)\n"
         "  (utt.synth (eval (list 'Utterance 'Text text))))\n";
  for (std::size_t i = 0; i < phrases.size(); i++)
    out << "(label " << quoted(label_file(scratch, i)) << ' ' << quoted(phrases[i].text) << ")\n";
  out.close();
  const std::string command = std::string(ZRV_FESTIVAL) + " --batch " + quoted(script);
  return out && std::system(command.c_str()) == 0;  // NOLINT: our own fixed program and path
}

// The voice reads calmly, its melody within five half tones. Who calls out goes up much farther, and down
// only a little, where a voice begins to creak.
void enliven(HTS_PStream& melody, double temper) {
  const double highest = std::log(2.0) * 10 / 12, down = 1 + 0.4 * (temper - 1);
  const auto pitch = [&](std::size_t i) -> double& { return melody.par[i][0]; };  // logarithm of the hertz
  double middle = 0;
  for (std::size_t i = 0; i < melody.length; i++) middle += pitch(i) / double(melody.length);
  for (std::size_t i = 0; i < melody.length; i++) {
    const double off = pitch(i) - middle;
    pitch(i) = middle + (off < 0 ? off * down : highest * std::tanh(off * temper / highest));
  }
}

class Voice {
 public:
  Voice() {
    HTS_Engine_initialize(&engine_);
    std::string path = ZRV_HTS_VOICE;
    char* voices[] = {path.data()};
    loaded_ = HTS_Engine_load(&engine_, voices, 1) != 0;
  }
  ~Voice() { HTS_Engine_clear(&engine_); }
  Voice(const Voice&) = delete;
  Voice& operator=(const Voice&) = delete;

  bool loaded() const { return loaded_; }

  Samples say(const std::filesystem::path& labels, const Speaker& speaker) {
    HTS_Engine_set_alpha(&engine_, speaker.throat);
    HTS_Engine_set_beta(&engine_, 0.25);  // sharper resonances: less of the synthetic veil
    HTS_Engine_set_speed(&engine_, speaker.pace);
    HTS_Engine_add_half_tone(&engine_, speaker.half_tones);
    Samples out;
    const bool read = HTS_Engine_generate_state_sequence_from_fn(&engine_, labels.c_str()) &&
                      HTS_Engine_generate_parameter_sequence(&engine_);
    if (read) enliven(engine_.pss.pstream[1], speaker.temper);
    if (read && HTS_Engine_generate_sample_sequence(&engine_)) {
      out.resize(HTS_Engine_get_nsamples(&engine_));
      for (std::size_t i = 0; i < out.size(); i++)
        out[i] = float(HTS_Engine_get_generated_speech(&engine_, i) / 32768);
      out = sped(out, double(HTS_Engine_get_sampling_frequency(&engine_)) / RATE);
    }
    HTS_Engine_refresh(&engine_);
    return out;
  }

 private:
  HTS_Engine engine_{};
  bool loaded_ = false;
};

}  // namespace

std::vector<Samples> spoken(const std::vector<Phrase>& phrases, const std::filesystem::path& scratch) {
  std::filesystem::create_directories(scratch);
  if (!Voice().loaded() || !write_labels(phrases, scratch)) {
    std::fputs("no speech: festival or its voice does not work\n", stderr);
    return {};
  }
  std::vector<Samples> out(phrases.size());
  std::atomic<std::size_t> next = 0;
  {
    std::vector<std::jthread> speakers;
    for (int i = 0; i < 4; i++)
      speakers.emplace_back([&] {
        Voice voice;
        for (std::size_t n = next++; n < phrases.size(); n = next++)
          out[n] = voice.say(label_file(scratch, n), phrases[n].speaker);
      });
  }
  std::error_code ignored;  // leftovers do no harm
  std::filesystem::remove_all(scratch, ignored);
  return out;
}

}  // namespace zrv::assets
