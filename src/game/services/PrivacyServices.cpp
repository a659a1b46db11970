#include "game/services/PrivacyServices.h"
#include <exception>
#include "engine/core/Log.h"
#include "game/boot/Main.h"
#include "game/services/external/AdNetwork.h"
#include "game/services/external/AnalyticsServices.h"
#include "game/services/external/BackEnd.h"

// Sends a request to a service. Logs an error instead of throwing it, so that the other services also get their requests.
template <class F> static void RequestErasure(const char* service, F request) {
  try {
    request();
  } catch (const std::exception& e) {
    engine::LogError(std::string(service) + " can't be asked to forget the player: " + e.what());
  }
}

void PrivacyServices::ForgetMe() {
  RequestErasure("The attribution service", [] { Attribution::Instance().ForgetMe(); });
  RequestErasure("The advertising network", [] { AdNetwork::Instance().SetConsent(false); });
  RequestErasure("The back end", [] { BackEnd::Instance().Forget(); });
  Main::InitAnalyticsAndDebuggingSystems();  // starts the analytics again, without those that need the player's consent
}
