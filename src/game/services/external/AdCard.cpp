#include <algorithm>
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/core/WorkerPool.h"
#include "engine/input/Input.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Template.h"
#include "game/data/sheets/ui/Copy/Ads.h"
#include "game/services/external/AdNetwork.h"
#include "game/services/external/ServiceKeys.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// Covers the window in place of an advert; LocalAdNetwork below shows it. Handles touches and the back key itself, since the game's
// buttons are locked.
class AdCard : public Component {
 public:
  AdNetwork::Kind kind = AdNetwork::Kind::Interstitial;
  AdNetwork::Listener* listener = nullptr;  // null in previews of the template, which never close

  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(statusLabel);
    FIELD(closeButton);
    FIELD(timeBar);
  }
  void AtFirstFrame() override {
    start = Clock::realTime;
    if (!listener) return;
    listener->AtAdOpened(kind);
    listener->AtAdStarted();
  }
  void EachFrame() override {
    const float duration = IsRewarded() ? 5 : 2;  // s; between two races, players don't want to wait for longer
    const float remaining = std::max(0.f, duration - float(Clock::realTime - start));
    ShowRemainingTime(remaining, duration);
    const bool isComplete = remaining <= 0;
    if (listener && (isComplete || IsClosePressed())) Close(isComplete);
  }

 private:
  bool IsRewarded() const { return kind == AdNetwork::Kind::RewardedVideo; }
  void ShowRemainingTime(float remaining, float duration) {  // s
    timeBar->SetFillAmount(1 - remaining / duration);
    constexpr int rewardPart = 2, closingPart = 3;  // "Your reward in 5 s", "Back to the game in 2 s"
    const std::string status = UICopy::Ads_Practice()->GetCopySplit(IsRewarded() ? rewardPart : closingPart);
    statusLabel->SetText(DCopy::GetVars(status, int(std::ceil(remaining))));
  }
  void Close(bool isComplete) {
    if (isComplete && IsRewarded()) listener->AtAdRewarded(/*amount=*/1);
    object->Destroy();  // removed before AtAdClosed, since the listener may show the next advert
    listener->AtAdClosed(kind);
  }
  bool IsClosePressed() const {
    return Input::IsPressed(Key::Escape) || std::ranges::any_of(Input::Touches(), [this](const Touch& touch) {
      return touch.phase == TouchPhase::Ended && PointerDispatcher::ObjectAt(touch.position) == closeButton->object;
    });
  }
  double start = 0;
  Ref<TextLabel> statusLabel;
  Ref<Image> closeButton, timeBar;
};

// Shows cards instead of adverts.
class LocalAdNetwork : public AdNetwork {
 public:
  void Start(const std::string&, bool, Listener& newListener) override { listener = &newListener; }
  void SetUserAge(int) override {}
  void SetConsent(bool) override {}
  void LoadInterstitial() override {}
  bool IsReady(Kind) const override { return listener && !card && UIScreenManager::IsInstantiated(); }
  void Show(Kind kind, const std::string&) override {
    if (!IsReady(kind)) return;
    if (SimulatesFailure("adverts"))
      return MainThread::Later([target = listener, kind] { target->AtAdFailed(kind, NoConnection); });
    card = Templates::Make("widgets/AdCard", UIScreenManager::Instance()->Canvas()->object)->Get<AdCard>();
    card->kind = kind;
    card->listener = listener;
  }
  void Pause(bool) override {}

 private:
  Listener* listener = nullptr;
  Ref<AdCard> card;
};

}  // namespace

REGISTER(AdCard);

static Static<std::shared_ptr<AdNetwork>> network;

AdNetwork& AdNetwork::Instance() {
  if (!network) network = std::make_shared<LocalAdNetwork>();
  return *network;
}
void AdNetwork::SetInstance(std::shared_ptr<AdNetwork> instance) { network = std::move(instance); }
