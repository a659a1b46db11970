/*
 * Shows one league of the versus mode as a card in the race list. InitData runs whenever the card
 * gets data: CheckState derives the state from the player's scores and prizes, and the setters
 * after it choose from that state what is visible and which buttons work. Cards are reused for
 * other leagues, so each setter must also undo what an earlier state has shown. Claiming a prize
 * goes through the server, and the card celebrates it at its next InitData.
 */
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/ShaderImages.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/versus/VersusLeaguesPopup.h"
#include "ui/versus/VersusPoints.h"
#include "ui/versus/VersusRace.h"
#include "ui/versus/VersusTierIcon.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListVersusLeagueItem);

void RaceListVersusLeagueItem::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(background);
  FIELD(carImage);
  FIELD(caseImage);
  FIELD(lockedOverlay);
  FIELD(tab);
  FIELD(tierInfoIcon);
  FIELD(respectStaticFill);
  FIELD(respectFlash);
  FIELD(claimHighlight);
  FIELD(leagueIndex);
  FIELD(leagueNameLabel);
  FIELD(versusTitle);
  FIELD(multiplayerTitle);
  FIELD(respectMaxLabel);
  FIELD(perksPercentageLabel);
  FIELD(perksDescriptionLabel);
  FIELD(caseDescriptionLabel);
  FIELD(tierIcon);
  FIELD(leagueMastered);
  FIELD(respectProgress);
  FIELD(unlockInfo);
  FIELD(unlockLabel);
  FIELD(respectContainer);
  FIELD(prizesContainer);
  FIELD(prizesInnerContainer);
  FIELD(perksContainer);
  FIELD(perksCompletedContainer);
  FIELD(caseContainer);
  FIELD(plusContainer);
  FIELD(shineBorder);
  FIELD(tierButton);
  FIELD(claimButton);
  FIELD(raceButton);
  FIELD(leaderboardButton);
  FIELD(perksButton);
}

void RaceListVersusLeagueItem::AtCreation() {
  BaseScrollerItem::AtCreation();
  // The handlers are added once per card, not once per league. They read the league and the mode
  // when clicked, so they stay right when the card is reused.
  points = object->Get<VersusPoints>();
  tierButton->onClick.Add<&RaceListVersusLeagueItem::OnLeaguesClick>(this);
  perksButton->onClick.Add<&RaceListVersusLeagueItem::OnPerksClick>(this);
  raceButton->onClick.Add<&RaceListVersusLeagueItem::OnRaceClick>(this);
  // The whole card is a button too, and starts a race like the race button.
  object->Get<KovraButton>()->onClick.Add<&RaceListVersusLeagueItem::OnRaceClick>(this);
  leaderboardButton->onClick.Add<&RaceListVersusLeagueItem::OnLeaderboardClick>(this);
  claimButton->onClick.Add<&RaceListVersusLeagueItem::OnClaimClick>(this);
}
void RaceListVersusLeagueItem::AtEnable() {
  // These events are shared by all cards, so AtDisable must remove the same handlers; otherwise
  // hidden cards would go on reacting.
  ResponsiveOrientationTrigger::OnChanged.Add<&RaceListVersusLeagueItem::OnOrientationChanged>(this);
  UserCarData::OnCustomisationVisualsChanged.Add<&RaceListVersusLeagueItem::ShowCar>(this);
}
void RaceListVersusLeagueItem::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&RaceListVersusLeagueItem::OnOrientationChanged>(this);
  UserCarData::OnCustomisationVisualsChanged.Remove<&RaceListVersusLeagueItem::ShowCar>(this);
  StopChange();
}

// ---- contents

void RaceListVersusLeagueItem::InitData() {
  // An update of the card, for example after a rotation, mustn't lose an animation that waits until the card is visible.
  const bool isChangeWaiting = changeRoutine && !changeRoutine->IsDone();
  // This ends the routine, so whether it was still waiting had to be read before.
  StopChange();
  versus = Data_Gameplay::Versus().Versus_4p();
  info = versus->GetInfo();
  // CheckState compares this index with the player's leagues, so it must be set first.
  index = League()->GetIndexOfLeague();
  CheckState();
  const bool wasJustClaimed = state == State::Claimed;
  if (wasJustClaimed) {
    // Without this, the second CheckState would return Claimed again, and each later update would
    // repeat the celebration.
    info->PrizeClaimedLeague = nullptr;
    CheckState();  // a claimed prize is only celebrated once, so the card now gets its usual state
  }
  ShowBackground();
  SetTier();
  SetInfo();
  SetProgress();
  UpdateTab();
  SetPrizes();
  ShowCar();
  // The animations come last, because SetInfo hides the highlight and the flash, and would undo an
  // animation that had already begun.
  if (wasJustClaimed) AnimateClaimed();
  if (isChangeWaiting) PlayChange();
}

void RaceListVersusLeagueItem::ShowBackground() {
  Assets::UnloadResourcesTexture(background);
  // The local picture is shown at once; one from the server replaces it when it has arrived.
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiGameModeBGs, League()->panelBackground));
  const auto serverImage = info ? info->LeagueImage(League()->id) : nullptr;
  if (!serverImage) return;
  serverImage->GetTexture(To(this, [this, league = League()](Ref<Texture> picture) {
    // The request remembers its league. If the card shows another one when the picture arrives,
    // the picture is dropped, or it would appear behind the wrong league.
    const bool showsLeague = !IsDestroyed() && Data() && League() == league;  // cards are reused while scrolling
    if (!showsLeague) return;
    Assets::UnloadResourcesTexture(background);
    background->SetTexture(picture);
  }));
}

void RaceListVersusLeagueItem::UnloadData() {
  // The animation is stopped before the pictures that it may use are unloaded.
  StopChange();
  if (tierIcon) tierIcon->UnloadIcon();
  for (auto& image : {background, caseImage}) Assets::UnloadResourcesTexture(image);
}

void RaceListVersusLeagueItem::CheckState() {
  // These values remain if there is no info about the event: every card is then locked, with 0
  // points.
  state = State::Locked;
  progress = LeagueProgress::None;
  score = scoreChange = 0;
  if (!info) return;
  score = int(info->Score());
  scoreChange = int(info->ScoreChange());
  const LeagueChange change(*versus, *info);
  progress = change.Progress();
  state = FindState(change);
}

// Returns the first state that applies. The first league has no prize.
RaceListVersusLeagueItem::State RaceListVersusLeagueItem::FindState(const LeagueChange& change) const {
  // The order matters, since several conditions can hold at once: the card of a league with a
  // waiting prize is Claim even if the player is in that league. The caller has checked that info
  // isn't null.
  if (index > 0 && info->PrizeClaimedLeague == League()) return State::Claimed;
  if (index > 0 && info->PendingPrizeLeague() == League()) return State::Claim;
  if (index == change.current) return State::Current;
  // After a rise from league 1 to 3, card 3 is Current, card 2 is Previous and card 1 is
  // Completed. After a fall from 3 to 2, card 3 is Previous. Without a change, AnimatedLeague is
  // the current league, which the line above has already caught.
  if (index == change.AnimatedLeague()) return State::Previous;
  if (index < change.current) return State::Completed;
  return info->BestLeague() == League() ? State::Reached : State::Locked;
}

// Returns true if this card animates the result of the last race. After a change of league, this is the card of the previous
// league, otherwise that of the player's league.
bool RaceListVersusLeagueItem::AnimatesChange() const {
  return state == (progress == LeagueProgress::None ? State::Current : State::Previous);
}

std::optional<int> RaceListVersusLeagueItem::NextLeaguePoints() const {
  const size_t next = size_t(index) + 1;
  // The last league has no upper limit: with 5 leagues, index 4 gives 5, and the result is empty.
  if (next >= versus->leagues.size()) return {};
  return versus->leagues[next]->pointsToReach;
}
Row<DCase> RaceListVersusLeagueItem::PrizeCase() const { return Data_Common::InstantCases().Item(League()->prizeCaseType); }

void RaceListVersusLeagueItem::SetTier() {
  const Color color = state == State::Locked ? UIColors::Font_White.TimesAlpha(.65f) : UIColors::Font_White;
  leagueIndex->SetText(League()->Number());
  leagueNameLabel->SetText(League()->Name());
  for (auto& label : {leagueIndex, leagueNameLabel, multiplayerTitle}) label->SetColor(color);
  leagueMastered->object->SetActive(state == State::Completed);
  lockedOverlay->object->SetActive(HasLockedLook());
  tierIcon->SetFromLeague(League());
  tierIcon->SetOpacity(HasLockedLook() ? .5f : 1);
  if (HasLockedLook()) tierIcon->StopIconEdges();
  tierInfoIcon->object->SetActive(!HasLockedLook());
  // The badge opens the list of leagues only on cards that don't look locked.
  tierButton->SetInteractable(!HasLockedLook());
}

void RaceListVersusLeagueItem::SetInfo() {
  const bool isPlayersLeague = state == State::Current || state == State::Previous;
  respectContainer->object->SetActive(isPlayersLeague);
  // The label and the bar in SetProgress both start from InitialPoints, so they agree before an
  // animation.
  points->Show(InitialPoints());
  claimHighlight->object->SetActive(false);
  respectFlash->object->SetActive(false);
  raceButton->object->SetActive(isPlayersLeague);
  leaderboardButton->object->SetActive(isPlayersLeague);
  // The card of the previous league shows the button too, but only the current league's card can
  // start a race.
  raceButton->SetInteractable(state == State::Current);
  // The button of the whole card must follow the race button, or a tap beside it would still start
  // a race.
  object->Get<KovraButton>()->SetEnabled(state == State::Current);
  claimButton->object->SetActive(state == State::Claim);
  shineBorder->object->SetActive(state == State::Claim);
}

void RaceListVersusLeagueItem::SetProgress() {
  const int minPoints = League()->pointsToReach;
  const std::optional<int> maxPoints = NextLeaguePoints();
  // There is no bar for leagues above the player, which show the required points instead, or for
  // the last league, which has no upper limit.
  const bool hasBar = !IsAbovePlayer() && maxPoints;
  unlockInfo->object->SetActive(IsAbovePlayer());
  unlockLabel->SetText(UICopy::Setup_Versus_LeagueUnlock()->copy() + " " + StringHelpers::FormatValueCommas(minPoints) + "+");
  respectProgress->object->SetActive(hasBar);
  respectStaticFill->object->SetActive(hasBar);
  respectMaxLabel->SetText(hasBar ? StringHelpers::FormatValueCommas(*maxPoints) + "+" : "");
  if (state == State::Completed) {
    constexpr float fullBar = 10;  // any value, since the bar has no numbers
    respectProgress->Setup(fullBar);
    respectProgress->SetProgress(fullBar);
  } else if (hasBar) {
    // In a league from 100 to 300 points, a player with 120 has a tenth of the bar.
    respectProgress->Setup(float(*maxPoints), float(minPoints));
    respectProgress->SetProgress(float(InitialPoints()));
  }
}

void RaceListVersusLeagueItem::UpdateTab() {
  constexpr Color dark = Color::Hex(0x4A2539);
  tab->SetColor(IsAbovePlayer() ? dark : League()->tabColor);
}

void RaceListVersusLeagueItem::SetPrizes() {
  // A league's prize can be won once, when the player reaches it for the first time. Its bonus remains.
  const bool hasPrize = state == State::Locked || state == State::Claim;
  // Current and Previous belong to neither group, so their cards show neither prize nor bonus.
  const bool hasOnlyBonus = state == State::Completed || state == State::Reached;
  prizesContainer->object->SetActive(hasPrize);
  perksCompletedContainer->object->SetActive(hasOnlyBonus);
  // This runs even if nothing is shown, so that a reused card gets its bonus back beside the
  // prize.
  PlaceBonus(hasOnlyBonus);
  if (!hasOnlyBonus && !hasPrize) return;

  // A league without a bonus shows "+0%".
  const int bonusPercent = League()->bonus ? League()->bonus->bonusSummary : 0;
  perksPercentageLabel->SetText("+" + std::to_string(bonusPercent) + "<sup>%</sup>");
  perksDescriptionLabel->SetText(
      "<color=#2EF800>" + UICopy::Setup_Versus_Rewards()->copy() + "</color>\n" + UICopy::Setup_Versus_PerksCards()->copy());
  ShowPrizeCase();
}

// Places the bonus beside the prize, or at the lower left corner of the card if there is no prize.
void RaceListVersusLeagueItem::PlaceBonus(bool isOnlyBonus) {
  // There is only one bonus element, which moves between the two containers.
  perksContainer->object->SetParent((isOnlyBonus ? perksCompletedContainer : prizesInnerContainer)->object);
  if (!isOnlyBonus) return;
  perksContainer->SetAnchorMin({0, 0});
  perksContainer->SetAnchorMax({0, 0});
  perksContainer->SetPivot({0, 0});
  perksContainer->SetAnchoredPosition({0, 0});
}

void RaceListVersusLeagueItem::ShowPrizeCase() {
  const Row<DCase> prize = PrizeCase();
  caseContainer->object->SetActive(bool(prize));
  plusContainer->object->SetActive(bool(prize));
  // Without a prize case the plus sign is hidden as well, so that the bonus stands alone.
  if (!prize) return;
  // The card may still hold the case picture of an earlier league.
  Assets::UnloadResourcesTexture(caseImage);
  caseImage->SetTexture(prize->GetTexture());
  caseDescriptionLabel->SetText(
      "<color=#FFD902>" + UICopy::Setup_Versus_PrizesReward()->copy() + "</color>\n" + prize->GetCopyText());
}

// Returns the player's car with the highest performance index.
static Shared<UserCarData> BestCar() {
  Shared<UserCarData> bestCar;
  // Of two equal cars the first one found wins, since only a higher index replaces it: of 500, 620
  // and 620 the second is returned. An empty garage gives null.
  for (auto& [guid, car] : ::Garage().StoredCars())
    if (!bestCar || car->CurrentPerformanceIndex() > bestCar->CurrentPerformanceIndex()) bestCar = car;
  return bestCar;
}

void RaceListVersusLeagueItem::PrepareCar() {
  // Uses the same car and data as ShowCar, so that the picture can be made before a card needs it.
  if (const auto bestCar = BestCar()) CarThumbs::PrepareLarge(bestCar->CarCustomiseData());
}

void RaceListVersusLeagueItem::ShowCar() {
  // The best car is looked up again each time, because this method also runs when the look of a
  // car changes.
  const Shared<UserCarData> bestCar = BestCar();
  const bool showsCar = state == State::Current || state == State::Previous;
  carImage->object->SetActive(bestCar && showsCar);
  if (!bestCar || !showsCar) return;
  CarThumbs::ShowLarge(carImage, bestCar->CarCustomiseData());
}

// ---- buttons

void RaceListVersusLeagueItem::OnFocused() {
  BaseScrollerItem::OnFocused();
  if (state == State::Completed) leagueMastered->Animate({.force = true});
}

void RaceListVersusLeagueItem::Track(const char* button) const {
  Data_Common::Tracking().Event_Race()->LogEvent({.action = {"Press"}, .label = {"Versus", League()->en, button}});
}

void RaceListVersusLeagueItem::OnLeaderboardClick() {
  Track("Leaderboard");
  Popups::LeaderboardPopup::ShowLeaderboardPopup(/*closed=*/{}, versus, info);
}
// Two buttons open the list of all leagues: the badge, and the prizes.
void RaceListVersusLeagueItem::OnLeaguesClick() {
  Track("League Info");
  Popups::VersusLeaguesPopup::Open(versus, info);
}
void RaceListVersusLeagueItem::OnPerksClick() {
  Track("Prizes");
  Popups::VersusLeaguesPopup::Open(versus, info);
}

void RaceListVersusLeagueItem::OnClaimClick() {
  const Row<DCase> prize = PrizeCase();
  // Nothing is tracked or sent without a prize case or event info.
  if (!prize || !info) return;
  Track("Claim");
  // OnPrizeClaimed hides the spinner again, so the request must be answered in each case.
  Spinner::Show();
  info->PrizeClaimedLeague = nullptr;  // if another prize was claimed before, its card no longer flashes
  Cases().SetCaseAsPending(prize, versus->id, To<&RaceListVersusLeagueItem::OnPrizeClaimed>(this));
}
void RaceListVersusLeagueItem::OnPrizeClaimed(Row<DServerCall> item, int error) {
  // Hidden before the error check, so that a failure doesn't leave the spinner on the screen.
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item.Get(), error);
  // Reached only after a success. After an error this code leaves the prize pending, so the player
  // can claim it again.
  info->ClaimedPendingPrizeLeague();
  Cases().GoToCaseRevealScreenForPendingCases();
}

void RaceListVersusLeagueItem::OnRaceClick() {
  // Without event info a click is ignored, and isn't tracked as a race.
  if (!info) return;
  Track("Race");
  PrepareVersusRace(versus);
}

}  // namespace UI::Home
