#pragma once
#include "core/data/json.h"
#include "core/run/controller.h"

/// Voice messages: the platform records and recognises, the game compresses and uploads.
class SdkSpeech : public Owner {
 public:
  SdkSpeech();
  void init();
  void registerScriptFunc();
  void setSpeechPath();
  bool hasRecordPermission();
  using Said = std::function<void(const std::string& uploadName, const std::string& words)>;
  void startSpeechRecognizer(Said said);  // said: called once others can hear the recording
  void stopSpeechRecognizer();            // finishes the recording
  void cancelSpeechRecognizer();          // drops the recording

 private:
  void onStartUploadFile(const Json& data);  // called when a recording is finished
  std::vector<i64> handles;  // callbacks for the platform: result, event, error, end of speech, begin of speech, start upload
  double startSpeechTime = 0, endSpeechTime = 0;  // in seconds
  Said onSaid;
};
