/*
 * Connects the platform's speech recogniser with the game's voice messages. The constructor offers
 * the callbacks, and init() then hands their handles to the platform along with the path for voice
 * files. Starting a recording keeps the caller's callback, while the platform's begin and end
 * reports set the two times that give its length. The report of a finished recording is split into
 * its fields, the file is compressed by the Worker and uploaded, and the callback gets the upload
 * name and the recognised words.
 */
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
constexpr NativeMethod Register{
    .operation = "registerScriptFunc", .android = "registerSpeechScriptFunc", .ios = "registerSpeechScriptFunc"};
constexpr NativeMethod MayRecord{.operation = "hasRecordPermission", .android = "hasRecordPermission", .ios = ""};

/// A finished recording, as the platform reports it: "text&...&path&name"; the text may hold the separator itself.
struct Recording {
  std::string words, path, name;
};
// Cuts the fields off the end, last one first, so that separators in the text survive:
// "a&b&x&/v/r.pcm&r" gives the name "r", the path "/v/r.pcm" and the words "a&b". With fewer than
// three separators there is no result.
std::optional<Recording> readRecording(std::string_view result) {
  std::string_view words = result;  // what is left once the other fields are cut off its end
  std::array<std::string_view, 3> others;
  for (auto& field : std::views::reverse(others)) {
    const size_t at = words.rfind('&');
    if (at == words.npos) return {};
    field = words.substr(at + 1);
    words = words.substr(0, at);
  }
  constexpr std::string_view blank = " \t\r\n\v\f";
  const size_t from = std::min(words.find_first_not_of(blank), words.size());
  // For blank text, from equals the size and the npos + 1 wraps to 0; substr then starts at the
  // end and yields an empty string.
  words = words.substr(from, words.find_last_not_of(blank) + 1 - from);
  const auto& [unused, path, name] = others;
  return Recording{std::string(words), std::string(path), std::string(name)};
}
// Rounds up to the next hundredth, so 1.231 seconds become "0124". Four digits are the minimum:
// 100 seconds give "10000".
std::string inHundredths(double seconds) {  // 1.23 seconds are "0123"
  constexpr double rounding = 1e-6;         // without it, an error in the last digit could add a whole hundredth
  return text("%04d", i64(std::ceil(seconds * 100 - rounding)));
}
void logReport(const char* what, const Json& data) { log_info(text("speech %s: %s", what, toJson(data))); }
}  // namespace

SdkSpeech::SdkSpeech() {
  // The order of these offers matters, since registerScriptFunc() matches handles to keys by
  // position.
  const auto offer = [this](std::string_view name, auto fn) { handles.push_back(the<Bridge>().offer(name, guard(fn))); };
  offer("SdkSpeech.onResult", [](const Json& data) { logReport("result", data); });
  offer("SdkSpeech.onEvent", [](const Json& data) { logReport("event", data); });
  offer("SdkSpeech.onError", [](const Json& data) { logReport("error", data); });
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
  // Android gets the bare list and relies on its order, iOS gets the same handles under these
  // names.
  for (size_t i = 0; i < handles.size(); ++i) table[keys[i]] = handles[i];
  Sdk::call(speech, Register, {.android = handles, .ios = table});
}
void SdkSpeech::setSpeechPath() { Sdk::call(speech, everywhere("setSpeechPath"), Arguments::one("path", ChatVoicePath())); }
/// Only Android can be asked. Elsewhere, recording counts as allowed.
bool SdkSpeech::hasRecordPermission() {
  const Json answer = Sdk::call(speech, MayRecord);
  // On Android, any answer but "yes" counts as a refusal.
  return !the<Device>().isAndroid() || answer == "yes";
}
void SdkSpeech::startSpeechRecognizer(Said said) {
  onSaid = std::move(said);
  const std::string name = ask(Ask::getPlayerInfo{}).playerId + std::to_string(i64(the<GameData>().getCurServerTime()));
  Sdk::call(speech, everywhere("startSpeechRecognizer"), Arguments::one("fileName", name));
}
void SdkSpeech::stopSpeechRecognizer() { Sdk::call(speech, everywhere("stopSpeechRecognizer")); }
void SdkSpeech::cancelSpeechRecognizer() { Sdk::call(speech, everywhere("cancelSpeechRecognizer")); }

/// A recording is finished: compresses it, uploads it, and then calls onSaid.
void SdkSpeech::onStartUploadFile(const Json& data) {
  endSpeechTime = the<Clock>().wallTime();  // the platform doesn't always report the end of speech
  constexpr size_t extension = 4;           // the length of ".pcm"
  // The report comes either as the text itself or as an object with the text under "status".
  const auto recording = readRecording(asText(data.is_object() ? member(data, "status") : data));
  // A path shorter than the extension would make the subtraction below wrap around.
  if (!recording || recording->path.size() < extension)
    return log_error("speech: the platform sent a recording that lacks some of its four fields");
  const std::string pcm = recording->path;
  // The length becomes part of both file names: after 2.5 seconds, "/v/r.pcm" turns into
  // "/v/r0250.ogg", and the name "r" into "r0250.ogg".
  const std::string ending = inHundredths(endSpeechTime - startSpeechTime) + ".ogg";
  const std::string ogg = pcm.substr(0, pcm.size() - extension) + ending;
  const std::string uploadName = recording->name + ending;

  // Copies onSaid, because another recording may replace it before this upload ends. After a
  // failed upload it isn't called.
  const auto onUploaded = [uploadName, words = recording->words, said = onSaid](bool uploaded) {
    if (uploaded && said) said(uploadName, words);
  };
  // Shared by both steps, since each lambda holds its own copies and the second must see the
  // result of the first.
  const auto isCompressed = std::make_shared<bool>(false);
  const auto compress = [isCompressed, pcm, ogg] {
    constexpr int sampleRate = 8000;
    constexpr float bestQuality = 1;
    *isCompressed = pcm2ogg(pcm, ogg, sampleRate, bestQuality);
  };
  const auto upload = [isCompressed, ogg, uploadName, onUploaded] {
    if (!*isCompressed) return log_error("speech: the recording can't be compressed");
    the<WebUtil>().uploadVoice(ogg, onUploaded, uploadName);
  };
  the<Worker>().run(compress, guard(upload));
}
