#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/EarningRow.h"
#include "ui/results/RaceEndLeaderboard.h"
#include "ui/results/RaceResult.h"

class ChainEventInfo;
class LiveEventProgressBar;
class DMissionDialogue;
class DSeriesRace;
class DServerCall;
class DSpecialEvent;

namespace UI {

class HotTipsCarousel;
class ResultsModuleAnimations;

// The results of a race: title, results, leaderboard and earnings, depending on game mode and race mode. The module sets up all
// parts when it opens; ResultsModuleAnimations then reveals them one by one.
//   EndResultsModule.cpp          opening, title, buttons, coins
//   EndResultsModulePages.cpp     the results of each kind of race
//   EndResultsModuleEarnings.cpp  the earnings of the race
//   EndResultsModuleDialogue.cpp  dialogue and tips after the race
class EndResultsModule : public UIModule {
 public:
  using Dialogue = engine::Ref<Popups::ConversationPopup>;

  int EarnedCashTotal() const { return earnedCashTotal; }
  const std::vector<engine::Ref<EarningRow>>& EarningRows() const { return earningRows; }  // without the total
  bool RewardsSentToServer() const { return rewardsSentToServer; }  // true if the module has sent the earnings itself

  void SetContinueButtonEnabled(bool enabled);  // enabled: also shows the button
  void DisableRetryButton() { buttonRetry->object->SetActive(false); }
  void HideBonusResults();           // makes room for an offer
  float LowerEdgeOfResults() const;  // how far down the results may reach in portrait: units above the lower edge of the screen
  bool ShowsLeaderboard() const { return leaderboard->object->IsActive(); }
  bool HasRoomOnTheLeft() const;  // true if the area below the title is free in landscape, where the leaderboard is on the right
  void StartCashShower();
  void StartTripleCashShower(int cashTotal, engine::Ref<engine::Transform> from);

  // ---- dialogue after the race
  bool HasDialogToShow() const { return endRaceDialogue && !endRaceDialogue->object->IsActive(); }
  bool IsRaceEndDialogueMultiPart() const;
  void ShowEndRaceDialogue();                                   // hides the results
  void RevealDialogue();                                        // beside the results
  Dialogue EndRaceDialogue() const { return endRaceDialogue; }  // null without a dialogue
  void SetDialogueVisible(bool isVisible);                      // hidden while the screen shows an offer
  void OnContinueButtonPressed();                               // shows the next line
  void OnRetryButtonPressed();                                  // closes the dialogue

  void AtCreation() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  using Convo = UI::Popups::ConversationPopup;
  void ResetUI();
  void SetOutcomeTitleCopy();
  engine::Row<DCopy> GetOutcomeTitle() const;
  std::string GetLoseInfoText() const;  // "" after a win, or if there is nothing to explain
  void SetupRetryButton();
  void UpdateContinueButtonCopy();
  void StartCoinShower(int amount, engine::Ref<engine::Transform> from);
  engine::Routine PulseCase();  // while coins fly into it
  void Track_On_Race_Reward(int amount) const;
  void TriggerResponse(bool) { FitDialogue(); }  // after a rotation of the device

  void SetupHotTips();
  void SetupEndRaceDialogue();
  Dialogue CreateEndRaceDialogue();  // null without a dialogue, like the next functions
  Dialogue CreateVersusTutorialDialogue();
  Dialogue CreateTakedownTutorialDialogue();
  Dialogue CreateMissionDialogue();
  Dialogue CreateMissionRetryDialogue(engine::Row<DMissionDialogue> line);
  Dialogue CreateSeriesDialogue(const DSeriesRace& race);
  Dialogue CreateEventDialogue(engine::Row<DSpecialEvent> event);
  Dialogue CreateTrainingDialogue(const DRace& race);
  void HideResultsBelowPosition();
  void OfferOnlyRetry();  // hides the continue button, and highlights retry
  void OnEndRaceDialogueClosed(engine::Ref<UIPopupBase>);
  engine::Routine ShowFittedDialogue();
  void FitDialogue();

  void SetupGameModeSpecificUI();
  void SetPositionBasedData();
  void SetChallengeData();
  void SetChainData(const engine::Shared<ChainEventInfo>& chain);
  void SetTakedownData();
  void SetVersusResults();
  void AnimateVersusPoints(int change);  // from 0
  void SetAirTimeData();
  void SetTimeTrialData(float finishTime);
  void SetSurvivalData();
  void SetEndlessData(bool isTakedown, int64_t score, bool isNewRecord);
  void ShowResult(engine::Ref<RaceResult> result, const std::string& text);

  void SetupBonuses();
  void AddBonusRow();  // of the game mode
  void AddEndlessRows();
  int AddStatRows();  // returns their total cash
  void AddTakedownRows(bool canEarnCash);
  void AddCheckpointRows(const std::vector<int>& cash, bool canEarnCash);
  template <class T> engine::Ref<T> AddRow(engine::Ref<T> rowToClone);
  void OnBonusesUpdated(engine::Row<DServerCall> item, int error);

  engine::Ref<engine::RectTransform> outcomeTitleContainer;
  engine::Ref<engine::RectTransform> resultsContainer;
  engine::Ref<engine::RectTransform> bonusesContainer;
  engine::Ref<engine::RectTransform> chainEventElements;
  engine::Ref<engine::TextLabel> outcomeTitle;
  engine::Ref<engine::TextLabel> loseInfo;
  engine::Ref<RaceResult> raceResultPosition;
  engine::Ref<RaceResult> raceResultYourTime;
  engine::Ref<RaceResult> raceResultTargetTime;
  engine::Ref<RaceResult> raceResultCheckpoints;
  engine::Ref<RaceResult> raceResultDistance;
  engine::Ref<RaceResult> raceResultTakedown;
  engine::Ref<RaceResult> raceResultTakedownPoints;
  engine::Ref<RaceResult> raceResultVersusPoints;
  engine::Ref<RaceResult> raceResultChallengeRank;
  engine::Ref<RaceResult> raceResultSurvival;
  engine::Ref<RaceEndLeaderboard> leaderboard;
  engine::Ref<KovraButton> buttonContinue;
  engine::Ref<KovraButton> buttonRetry;
  engine::Ref<KovraButton> buttonLeaderboard;
  engine::Ref<engine::TextLabel> buttonContinueLabel;
  engine::Ref<engine::TextLabel> buttonRetryLabel;
  engine::Ref<EarningRow> earningRowToClone;
  engine::Ref<EarningRow> earningRowTotal;
  engine::Ref<EarningRowTakedown> earningRowTakedownToClone;
  engine::Ref<EarningRowTakedownTargetType> earningRowTakedownTargetTypeToClone;
  engine::Ref<EarningRowDistance> earningRowDistanceToClone;
  engine::Ref<LiveEventProgressBar> liveEventProgressBar;  // for chain events, like caseImage
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::RectTransform> convoPlace;  // position of the dialogue's panel
  engine::Ref<HotTipsCarousel> hotTips;

  engine::Ref<ResultsModuleAnimations> animations;
  std::vector<engine::Ref<EarningRow>> earningRows;  // without the total
  Dialogue endRaceDialogue;                          // null without a dialogue
  bool rewardsSentToServer = false;
  bool didCoinShower = false;
  bool victoryOrDailyChallenge = false;
  int earnedCashTotal = 0;
};

}  // namespace UI
