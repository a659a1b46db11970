#pragma once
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
class DServerCall;

namespace UI {

class HotTipsCarousel;
class ResultsModuleAnimations;

// The results of a race: title, results, leaderboard and earnings, depending on game mode and race mode. The module sets up all
// parts when it opens; ResultsModuleAnimations then reveals them one by one.
//   EndResultsModule.cpp          opening, title, buttons, coins
//   EndResultsModulePages.cpp     the results of each kind of race
//   EndResultsModuleEarnings.cpp  the earnings of the race, which are called "bonuses" here
//   EndResultsModuleDialogue.cpp  tips, and the dialogue that RaceEndDialogue.h creates
class EndResultsModule : public UIModule {
 public:
  using Dialogue = engine::Ref<Popups::ConversationPopup>;

  int EarnedCashTotal() const { return earnedCashTotal; }
  const std::vector<engine::Ref<EarningRow>>& EarningRows() const { return earningRows; }  // without the total
  bool RewardsSentToServer() const { return rewardsSentToServer; }  // this module has sent the earnings itself, as in challenges

  // ---- parts of the results
  bool ShowsLeaderboard() const { return leaderboard->object->IsActive(); }
  // For landscape: true if only the leaderboard is shown, at the right, and neither dialogue nor tips at the left.
  bool HasRoomOnTheLeft() const;
  void SetContinueButtonEnabled(bool enabled);                          // enabled: also shows the button
  void DisableRetryButton() { buttonRetry->object->SetActive(false); }  // hides the button
  void HideBonusResults();  // hides the earnings and all buttons but retry, to make room for an offer

  // ---- coins
  void StartCashShower();  // lets the earnings fly to the player's account, but only once
  // Lets cash fly to the player's account; named after the triple cash for watching an advert.
  void StartTripleCashShower(int cashTotal, engine::Ref<engine::Transform> from);

  // ---- dialogue after the race
  // The results screen opens the dialogue with RevealDialogue, or with ShowEndRaceDialogue if the player presses "continue" before
  // that. Each further press shows the next line. The last one closes the dialogue, and so leaves the results.
  Dialogue EndRaceDialogue() const { return endRaceDialogue; }  // null without a dialogue
  bool HasDialogToShow() const { return endRaceDialogue && !endRaceDialogue->object->IsActive(); }
  bool IsRaceEndDialogueMultiPart() const;  // true if another line follows
  void RevealDialogue();                    // shows the dialogue beside the results
  void ShowEndRaceDialogue();               // shows the dialogue in place of the results
  void SetDialogueVisible(bool isVisible);  // false while the screen shows an offer
  void OnContinueButtonPressed();           // shows the next line
  void OnRetryButtonPressed();              // closes the dialogue

  void AtCreation() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  // ---- title, buttons, coins
  void ResetUI();
  void SetOutcomeTitleCopy();
  engine::Row<DCopy> GetOutcomeTitle() const;
  std::string GetLoseInfoText() const;  // "" after a win, or if there is nothing to explain
  void SetupRetryButton();
  void UpdateContinueButtonCopy();
  engine::Routine PulseCase();  // the case pulses while coins fly into it
  void Track_On_Race_Reward(int amount) const;

  // ---- dialogue and tips
  void SetupHotTips();
  void SetupEndRaceDialogue();
  void HideMostResults();
  void OfferOnlyRetry();  // hides the continue button, and highlights retry
  void OnEndRaceDialogueClosed(engine::Ref<UIPopupBase>);
  engine::Routine ShowFittedDialogue();
  void FitDialogue();
  void TriggerResponse(bool) { FitDialogue(); }  // called after a rotation of the device

  // ---- results of each kind of race
  void SetupGameModeSpecificUI();
  void SetPositionBasedData();
  void SetChallengeData();
  void SetChainData(const engine::Shared<ChainEventInfo>& chain);
  void SetTakedownData();
  void SetVersusResults();
  void AnimateVersusPoints(int change);  // counts from 0 to the change
  void SetAirTimeData();
  void SetTimeTrialData();
  void SetSurvivalData();
  void SetEndlessTakedownData(int points, bool isNewRecord);
  void SetEndlessDistanceData(float meters, bool isNewRecord);

  // ---- earnings; these functions add rows and increase the total
  void SetupBonuses();
  void SetupEndlessBonuses();
  void SendStatCash();
  void AddStatRows();
  void AddBonusRow();  // adds a row with the cash bonus of the game mode, if there is one
  void AddTakedownRows(bool canEarnCash);
  void AddCheckpointRows(bool canEarnCash);
  template <class T> engine::Ref<T> AddRow(engine::Ref<T> rowToClone);
  void OnBonusesUpdated(engine::Row<DServerCall> item, int error);

  // ---- panels, buttons and title
  engine::Ref<engine::RectTransform> outcomeTitleContainer;
  engine::Ref<engine::RectTransform> resultsContainer;
  engine::Ref<engine::RectTransform> bonusesContainer;  // panel of the earnings
  engine::Ref<engine::TextLabel> outcomeTitle;
  engine::Ref<engine::TextLabel> loseInfo;
  engine::Ref<RaceEndLeaderboard> leaderboard;
  engine::Ref<KovraButton> buttonContinue;
  engine::Ref<KovraButton> buttonRetry;
  engine::Ref<KovraButton> buttonLeaderboard;
  engine::Ref<engine::TextLabel> buttonContinueLabel;
  engine::Ref<engine::TextLabel> buttonRetryLabel;
  engine::Ref<engine::RectTransform> convoPlace;  // position of the dialogue's panel
  engine::Ref<HotTipsCarousel> hotTips;

  // ---- results, of which each race shows some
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

  // ---- rows of the earnings
  engine::Ref<EarningRow> earningRowToClone;
  engine::Ref<EarningRow> earningRowTotal;
  engine::Ref<EarningRowTakedown> earningRowTakedownToClone;
  engine::Ref<EarningRowTakedownTargetType> earningRowTakedownTargetTypeToClone;
  engine::Ref<EarningRowDistance> earningRowDistanceToClone;

  // ---- only for chain events
  engine::Ref<engine::RectTransform> chainEventElements;
  engine::Ref<LiveEventProgressBar> liveEventProgressBar;
  engine::Ref<engine::RawImage> caseImage;

  // ---- state
  engine::Ref<ResultsModuleAnimations> animations;
  std::vector<engine::Ref<EarningRow>> earningRows;
  Dialogue endRaceDialogue;
  bool rewardsSentToServer = false;
  bool didCoinShower = false;  // the earnings have flown to the player's account
  int earnedCashTotal = 0;
};

}  // namespace UI
