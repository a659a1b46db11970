#pragma once
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/EarningRow.h"
#include "ui/results/RaceEndLeaderboard.h"
#include "ui/results/RaceResult.h"

class ChainEventInfo;
class LiveEventProgressBar;
class DServerCall;

namespace UI {

class HotTipsCarousel;
class ResultsModuleAnimations;

// What a race came to: title, results, leaderboard and earnings, as its mode and its kind ask for. It builds all of it when it
// opens; ResultsModuleAnimations shows it bit by bit.
//   EndResultsModule.cpp          opening, title, buttons, coins
//   EndResultsModulePages.cpp     the results of each kind of race
//   EndResultsModuleEarnings.cpp  what each of them pays
//   EndResultsModuleDialogue.cpp  what is said afterwards
class EndResultsModule : public UIModule {
 public:
  int EarnedCashTotal() const { return earnedCashTotal; }
  bool RewardsSentToServer() const { return rewardsSentToServer; }  // it has sent what it earned by itself

  void SetContinueButtonEnabled(bool enabled);  // then it is there, too
  void DisableRetryButton() { buttonRetry->object->SetActive(false); }
  void HideBonusResults();      // makes room for an offer
  float FootOfResults() const;  // units: how far down they may reach on an upright screen
  bool ShowsDrivers() const { return leaderboard->object->IsActive(); }
  bool HasRoomOnTheLeft() const;  // below the title, on a wide screen: the standings are on the right
  void StartCashShower();
  void StartTripleCashShower(int cashTotal, engine::Ref<engine::Transform> from);

  // ---- what is said after the race
  bool HasDialogToShow() const { return endRaceDialogue && !endRaceDialogue->object->IsActive(); }
  bool IsRaceEndDialogueMultiPart() const;
  void ShowEndRaceDialogue();           // instead of the results
  void LetDialogueBeSeen(bool isSeen);  // not over what the screen offers meanwhile
  void OnContinueButtonPressed();       // the next line
  void OnRetryButtonPressed();          // nobody speaks any more

  void AtCreation() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  friend class ResultsModuleAnimations;
  using Convo = UI::Popups::ConversationPopup;
  void ResetUI();
  void SetOutcomeTitleCopy();
  engine::Row<DCopy> GetOutcomeTitle() const;
  std::string GetLoseInfoText() const;  // "": it was won, or speaks for itself
  void SetupRetryButton();
  void UpdateContinueButtonCopy();
  void FlyCash(int amount, engine::Ref<engine::Transform> from);
  engine::Routine PulseCase();
  void Track_On_Race_Reward(int amount) const;
  void TriggerResponse(bool) { FitDialogue(); }

  void SetupHotTips();
  void SetupEndRaceDialogue();
  void SetupMissionDialogue();
  void OfferOnlyRetry();  // it looks like the one thing to do here
  void OnEndRaceDialogueClosed(engine::Ref<UIPopupBase>);
  void RevealDialogue();
  engine::Routine ShowFittedDialogue();
  void FitDialogue();

  void SetupGameModeSpecificUI();
  void SetPositionBasedData();
  void SetChallengeData();
  void SetChainData(const engine::Shared<ChainEventInfo>& chain);
  void SetTakedownData();
  void SetVersusResults();
  void CountVersusPoints(int change);  // from 0 to what the race brought
  void SetAirTimeData();
  void SetTimeTrialData(float finishTime);
  void SetSurvivalData();
  void SetEndlessData(bool isTakedown, int64_t score, bool isNewRecord);
  void Show(engine::Ref<RaceResult> result, const std::string& text);

  void SetupBonuses();
  int AddStatRows();  // the cash of all of them
  void AddTakedownRows(bool canEarnCash);
  void AddCheckpointRows(const std::vector<int>& cash, bool canEarnCash);
  template <class T> engine::Ref<T> AddRow(engine::Ref<T> rowToClone);
  void OnBonusesUpdated(engine::Row<DServerCall> item, int error);

  engine::Ref<engine::RectTransform> outcomeTitleContainer, resultsContainer, bonusesContainer, chainEventElements;
  engine::Ref<engine::TextLabel> outcomeTitle, loseInfo;
  engine::Ref<RaceResult> raceResultPosition, raceResultYourTime, raceResultTargetTime, raceResultCheckpoints, raceResultDistance,
      raceResultTakedown, raceResultTakedownPoints, raceResultVersusPoints, raceResultChallengeRank, raceResultSurvival;
  engine::Ref<RaceEndLeaderboard> leaderboard;
  engine::Ref<KovraButton> buttonContinue, buttonRetry, buttonLeaderboard;
  engine::Ref<engine::TextLabel> buttonContinueLabel, buttonRetryLabel;
  engine::Ref<EarningRow> earningRowToClone, earningRowTotal;
  engine::Ref<EarningRowTakedown> earningRowTakedownToClone;
  engine::Ref<EarningRowTakedownTargetType> earningRowTakedownTargetTypeToClone;
  engine::Ref<EarningRowDistance> earningRowDistanceToClone;
  engine::Ref<LiveEventProgressBar> liveEventProgressBar;  // of a chain event, and its prize
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::RectTransform> convoPlace;  // of the dialogue's panel
  engine::Ref<HotTipsCarousel> hotTips;

  engine::Ref<ResultsModuleAnimations> animations;
  std::vector<engine::Ref<EarningRow>> earningRows;  // the total comes after them
  engine::Ref<Convo> endRaceDialogue;                // none: nobody speaks
  bool rewardsSentToServer = false, didCoinShower = false, victoryOrDailyChallenge = false;
  int earnedCashTotal = 0;
};

}  // namespace UI
