#pragma once
#include "core/data/json.h"
#include "core/run/controller.h"

/// Voice chat: the platform records and recognises, the game compresses, uploads and hands the message to the chat.
class SdkSpeech : public Owner {
 public:
  SdkSpeech();
  void init();
  void registerScriptFunc();
  void setSpeechPath();
  bool hasRecordPermission();
  void startSpeechRecognizer();
  void stopSpeechRecognizer();    // the recording goes on to the chat
  void cancelSpeechRecognizer();  // nothing comes of it

 private:
  void onStartUploadFile(const Json& data);
  std::vector<i64> handles;  // result, event, error, end of speech, begin of speech, start upload
  double startSpeechTime = 0, endSpeechTime = 0;
};
