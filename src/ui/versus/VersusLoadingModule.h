#pragma once
#include "profile/server/DServerCall.h"
#include "ui/framework/UIModule.h"

class UIPopupBase;
class VersusInfo;

// Between the choice of a car and a versus race: looks for opponents, again and again if it must, shows them, and starts the
// race.
class VersusLoadingModule : public UIModule {
 public:
  static constexpr float MaxFindOpponentsRetryDelay = 10;              // s
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void StartFindingOpponents();
  engine::Routine FindOpponents(float delay);
  void OnFindOpponentsResponse(Row<DServerCall> item, int error);
  void OnOpponentSearchRetry(engine::Ref<UIPopupBase> popup);
  void AskToRetry();
  engine::Routine StartRace();
  void Leave();                                        // back to the race list

  engine::Shared<VersusInfo> mVersusInfo;
  engine::Ref<engine::TextLabel> m_StateText;
  std::vector<engine::Ref<engine::RectTransform>> m_OpponentItems;     // each with Face, Name and Car
  engine::Ref<engine::RunningRoutine> mStartRace;
  float mFindOpponentsRetryDelay = 0;
  bool mFindingOpponents = false;
};
