#include "game/services/PrivacyServices.h"
#include "engine/core/Log.h"
#include "game/boot/Main.h"
#include "game/services/outside/AdNetwork.h"
#include "game/services/outside/AnalyticsServices.h"
#include "game/services/outside/BackEnd.h"

template <class F> static void Tell(const char* who, F what) {
  try {
    what();
  } catch (const std::exception& e) {
    engine::LogError(std::string(who) + " wasn't told to forget the player: " + e.what());
  }
}

void PrivacyServices::ForgetMe() {
  Tell("The attribution service", [] { Attribution::Instance().ForgetMe(); });
  Tell("The network of adverts", [] { AdNetwork::Instance().SetConsent(false); });
  Tell("The back end", [] { BackEnd::Instance().Forget(); });
  Main::InitAnalyticsAndDebuggingSystems();
}
