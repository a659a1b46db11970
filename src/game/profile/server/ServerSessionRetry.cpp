// The question whether to retry a call. ShowMessagePopup starts it, and MakeCall then calls OfferRetry in each frame. OfferRetry
// shows the message as soon as no other is open. When the player confirms, Retry sends the call again. One confirmation applies to
// all waiting calls: each of them notices that the number of confirmations has grown.
#include "game/data/sheets/ui/SpinnerCopy.h"
#include "game/profile/server/ServerSession.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Ref;
using UI::Spinner, UI::Popups::MessagePopup;

static engine::Static<int> confirmations;  // how often the player has agreed to a retry, in all calls

// With CallRetry::Never, the message only informs the player.
void ServerSession::ShowMessagePopup(RetryMessage message, CallRetry retry) {
  if (lastCall->suppressErrors) return;
  pendingRetry = retry == CallRetry::Offer;
  retryMessage = std::move(message);
  knownConfirmations = confirmations;
  OfferRetry();
}

// Keeps the message usable. Code that waits for this call may show a spinner or another popup, or lock the interface, at any time.
static void KeepAccessible(Ref<UIPopupBase> message) {
  const auto manager = UIPopupManager::InstanceOrDefault();
  if (!message->IsClosing() && manager->CurrentPopup() != message) manager->SetPopupAsCurrent(message);
  manager->ForcePopupsToFront();
  UIScreenManager::LockUIInput(false);

  // The race must not continue behind the message.
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->EngineState() == ENGINESTATE::running) race->togglePause(PauseSwitch::On);
}

void ServerSession::OfferRetry() {
  if (retryMessagePopup) return KeepAccessible(retryMessagePopup);
  const bool hasAgreedInOtherMessage = knownConfirmations != confirmations;
  if (pendingRetry && hasAgreedInOtherMessage) return Retry();
  // Waits for other messages, even while they are closing, since a confirmation may follow.
  const auto manager = UIPopupManager::InstanceOrDefault();
  const Ref<UIPopupBase> otherMessage = manager ? manager->GetPopupInstance(UIPopupType::Message) : nullptr;
  if (otherMessage) return KeepAccessible(otherMessage);
  ShowRetryMessage();
}

void ServerSession::ShowRetryMessage() {
  const UIPopupBase::ClosedCallback closed{this, [this](Ref<UIPopupBase>) { OnRetryPopupClosed(); }};
  if (UIPopupManager::InstanceOrDefault())
    retryMessagePopup = MessagePopup::ShowMessagePopup(retryMessage.row, closed, retryMessage.parameters);
  const bool canAsk = bool(retryMessagePopup);
  if (!canAsk) {
    pendingRetry = false;  // ends the call, since the question can't be shown
    return;
  }
  ++retryAttempts;
  KeepAccessible(retryMessagePopup);
}

void ServerSession::OnRetryPopupClosed() {
  retryMessagePopup = nullptr;
  if (!pendingRetry) return;
  ++confirmations.value;
  Retry();
}

void ServerSession::Retry() {
  pendingRetry = false;
  newSession = NewSession::NotRequested;  // the request for a new session may have failed
  Spinner::Interrupt(Data_UI::SpinnerCopy().Reconnecting());
  Resend();
}

void ServerSession::ContinueSpinner() {
  if (!interruptsSpinner) return;
  interruptsSpinner = false;
  Spinner::EndInterruption();
}
