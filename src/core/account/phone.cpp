/*
 * Registers a loading step that shows the user agreement and then initialises the platform
 * services in turn.
 */
#include "core/account/phone.h"

#include "base/parts.h"
#include "core/account/sdkspeech.h"
#include "core/account/sdkuser.h"
#include "core/sdk/sdkinfo.h"
#include "core/sdk/sdkutil.h"

static const LoadingStep step{-100, "phone", [] {
                                the<SdkUser>().callSdkOther(1);  // opens the platform's user agreement
                                Sdk::init();
                              }};

void Sdk::init() {
  // Precedes SdkUser::init(), which stores the platform's answer in SdkInfo.
  the<SdkInfo>().init();
  SdkUtil::init();
  the<SdkUser>().init();
  the<SdkSpeech>().init();
}
