/*
 * Tells the outside services one after the other to forget the player, and then calls the set-up
 * of analytics and debugging.
 */
#include "services/PrivacyServices.h"
#include "boot/Main.h"
#include "engine/core/Log.h"
#include "services/outside/AdNetwork.h"
#include "services/outside/AnalyticsServices.h"
#include "services/outside/BackEnd.h"

template <class F> static void Tell(const char* who, F what) {
  // The exception stops here and is logged, so the services after this one are still told.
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
