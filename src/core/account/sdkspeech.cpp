#include "core/account/sdkspeech.h"

#include <cmath>

#include "base/log.h"
#include "core/account/webutil.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/sdk/sdk.h"
#include "core/update/places.h"
#include "platform/os/clock.h"
#include "platform/os/device.h"
#include "platform/os/files.h"
#include "platform/os/ogg.h"
#include "platform/os/worker.h"

static const Service<SdkSpeech> service{Life::Run, 81};

namespace {
constexpr NativeClass speech{"SdkSpeech", "com/velmora/speechSdk/SpeechSdk", "SpeechSdk"};

/// A finished recording, as the platform reports it: "text&...&path&name"; the text may hold the separator itself.
struct Recording {
  std::string words, path, name;
};
std::optional<Recording> readRecording(std::string_view result) {
  std::array<std::string_view, 3> last;
  for (auto& field : std::views::reverse(last)) {
    const size_t at = result.rfind('&');
    if (at == result.npos) return {};
    field = result.substr(at + 1);
    result = result.substr(0, at);
  }
  constexpr std::string_view blank = " \t\r\n\v\f";
  const size_t from = std::min(result.find_first_not_of(blank), result.size());
  result = result.substr(from, result.find_last_not_of(blank) + 1 - from);
  return Recording{std::string(result), std::string(last[1]), std::string(last[2])};
}
}  // namespace

SdkSpeech::SdkSpeech() {
  const auto offer = [this](std::string_view name, auto fn) { handles.push_back(the<Bridge>().offer(name, guard(fn))); };
  const auto note = [](const char* what) { return [what](const Json& data) { log_info(text("speech %s: %s", what, toJson(data))); }; };
  offer("SdkSpeech.onResult", note("result"));
  offer("SdkSpeech.onEvent", note("event"));
  offer("SdkSpeech.onError", note("error"));
  offer("SdkSpeech.onEndOfSpeech", [this](const Json&) { endSpeechTime = the<Clock>().wallTime(); });
  offer("SdkSpeech.onBeginOfSpeech", [this](const Json&) { startSpeechTime = the<Clock>().wallTime(); });
  offer("SdkSpeech.onStartUploadFile", [this](const Json& data) { onStartUploadFile(data); });
}
void SdkSpeech::init() {
  registerScriptFunc();
  setSpeechPath();
}
void SdkSpeech::registerScriptFunc() {
  if (!the<Device>().isPhone()) return;
  constexpr const char* keys[] = {"result", "event", "errorF", "endOfSpeech", "beginOfSpeech", "startUploadFileFunc"};
  Json table;
  for (size_t i = 0; i < handles.size(); ++i) table[keys[i]] = handles[i];
  Sdk::call(speech, {"registerScriptFunc", "registerSpeechScriptFunc", "registerSpeechScriptFunc"}, {handles, table});
}
void SdkSpeech::setSpeechPath() { Sdk::call(speech, everywhere("setSpeechPath"), Arguments::one("path", ChatVoicePath())); }
bool SdkSpeech::hasRecordPermission() {
  const Json answer = Sdk::call(speech, {"hasRecordPermission", "hasRecordPermission", ""});
  return !the<Device>().isAndroid() || answer == "yes";
}
void SdkSpeech::startSpeechRecognizer(Said said) {
  onSaid = std::move(said);
  const std::string name = ask(Ask::getPlayerInfo{}).playerId + std::to_string(i64(the<GameData>().getCurServerTime()));
  Sdk::call(speech, everywhere("startSpeechRecognizer"), Arguments::one("fileName", name));
}
void SdkSpeech::stopSpeechRecognizer() { Sdk::call(speech, everywhere("stopSpeechRecognizer")); }
void SdkSpeech::cancelSpeechRecognizer() { Sdk::call(speech, everywhere("cancelSpeechRecognizer")); }

void SdkSpeech::onStartUploadFile(const Json& data) {
  endSpeechTime = the<Clock>().wallTime();  // the platform doesn't always report the end of speech
  const auto recording = readRecording(asText(data.is_object() ? member(data, "status") : data));
  if (!recording || recording->path.size() < 4)
    return log_error("speech: the platform sent a recording that lacks some of its four fields");
  const i64 hundredths = i64(std::ceil((endSpeechTime - startSpeechTime) * 100 - 1e-6));
  const std::string duration = text("%04d", hundredths);
  const std::string ogg = recording->path.substr(0, recording->path.size() - 4) + duration + ".ogg";
  const std::string uploadName = recording->name + duration + ".ogg";
  const auto made = std::make_shared<bool>(false);
  the<Worker>().run([made, pcm = recording->path, ogg] { *made = pcm2ogg(pcm, ogg, 8000, 1.0f); },
                    guard([made, ogg, uploadName, words = recording->words, said = onSaid] {
                      if (!*made) return log_error("speech: the recording can't be compressed");
                      the<WebUtil>().uploadVoice(
                          ogg,
                          [uploadName, words, said](bool uploaded) {
                            if (uploaded && said) said(uploadName, words);
                          },
                          uploadName);
                    }));
}
