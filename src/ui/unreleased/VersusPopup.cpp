/*
 * Shows the player's versus league, points, bonus and progress, and plays the result of the last
 * race. ShowVersusPopup stores the data and calls SetUp, which first shows the situation before
 * the race. Then the points count to the new score, and OnPointsShown starts the change of league
 * if there is one. The tweens of that change are collected in transitionTweens, so that closing
 * the popup can stop them all.
 */
#include "ui/unreleased/VersusPopup.h"
#include "engine/animation/Sequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/versus/VersusLeaguesPopup.h"
#include "ui/versus/VersusPoints.h"
#include "ui/versus/VersusRace.h"
#include "ui/versus/VersusTierIcon.h"

using namespace engine;

namespace UI::Popups {

REGISTER(VersusPopup);

static std::string Percentage(int percent) { return "+" + std::to_string(percent) + "<sup>%</sup>"; }
// A league without a bonus counts as 0, so its label reads "+0%".
static int BonusOf(Row<DVersusLeague> league) { return league->bonus ? league->bonus->bonusSummary : 0; }
// Does nothing if the home screen isn't the current screen.
static void ShowRaceList() {
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>())
    home->RaceModule()->RaceListModule()->SetVisible(true, Transition::Animated);
}

void VersusPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(headerHeadline);
  FIELD(headerTagElement);
  FIELD(headerTitle);
  FIELD(respectMaxLabel);
  FIELD(perksPercentageLabel);
  FIELD(tierIcon);
  FIELD(iconGlow);
  FIELD(embers);
  FIELD(flare);
  FIELD(flareTop);
  FIELD(respectFlash);
  FIELD(playerAvatar);
  FIELD(respectProgress);
  FIELD(raceButton);
  FIELD(leaderboardButton);
  FIELD(leaguesButton);
  FIELD(closeButton);
}

Ref<VersusPopup> VersusPopup::ShowVersusPopup(Row<DVersus> versus, const Shared<VersusInfo>& info, ClosedCallback closed) {
  const auto popup = versus && info ? UIPopupManager::CreatePopup<VersusPopup>(UIPopupType::Versus) : nullptr;
  if (!popup) return nullptr;
  // SetUp reads both fields, so they must be set before it is called.
  popup->versus = versus;
  popup->info = info;
  popup->OnInitialise(std::move(closed));
  popup->SetUp();
  return popup;
}

void VersusPopup::SetUp() {
  raceButton->onClick.Add<&VersusPopup::OnRaceClick>(this);
  leaderboardButton->onClick.Add<&VersusPopup::OnLeaderboardClick>(this);
  leaguesButton->onClick.Add<&VersusPopup::OnLeaguesClick>(this);
  closeButton->onClick.Add<&VersusPopup::OnCloseClick>(this);
  // The score and its change are copied here, because the change is reset in info at the end of
  // this method while the animations still need it.
  score = int(info->Score());
  scoreChange = int(info->ScoreChange());
  const LeagueChange change(*versus, *info);
  previousLeague = versus->leagues.at(size_t(change.previous));
  currentLeague = versus->leagues.at(size_t(change.current));
  progress = change.Progress();

  // The popup opens with the state before the race. With a score of 120 after a gain of 40, the
  // bar starts at 80 in the previous league.
  SetLeague(previousLeague);
  SetProgress(previousLeague, score - scoreChange);
  perksPercentageLabel->SetText(Percentage(BonusOf(previousLeague)));
  // The avatar may arrive after the popup is gone, hence the check. Without a picture the image is
  // disabled rather than left blank.
  Storage::User().GetProfileAvatar(To(this, [this](Ref<Texture> texture, bool) {
    if (IsDestroyed()) return;
    playerAvatar->SetTexture(texture);
    playerAvatar->SetEnabled(bool(texture));
  }));

  points = object->Get<VersusPoints>();
  // Without a change of points the league can't have changed either, so there is nothing to
  // animate.
  if (!scoreChange) return points->Show(score);
  points->PlayChange(score - scoreChange, score, To<&VersusPopup::OnPointsShown>(this));
  // The result has now been taken over, so it isn't played again when the popup is next opened.
  info->ResetScoreChange();
}

void VersusPopup::SetLeague(Row<DVersusLeague> league) {
  tierIcon->SetFromLeague(league);
  headerTagElement->SetText(league->Number());
  headerTitle->SetText(league->Name());
}

void VersusPopup::SetProgress(Row<DVersusLeague> league, int currentPoints) {
  // Index of the league above. For the last league it equals the number of leagues, so it mustn't
  // be used to read one.
  const size_t next = size_t(versus->GetLeagueIndex(league)) + 1;
  const bool isLast = next >= versus->leagues.size();
  respectMaxLabel->SetText(isLast ? "-" : StringHelpers::FormatValueCommas(versus->leagues[next]->pointsToReach) + "+");
  const int lowerLimit = league->pointsToReach;
  // The last league has no upper limit, so its bar is full.
  const int upperLimit = isLast ? std::max(score, lowerLimit + 1) : versus->leagues[next]->pointsToReach;
  // If the last league begins at 5000 points and the player has 5300, the bar runs from 5000 to
  // 5300. The minimum of lowerLimit + 1 keeps the range from being empty when the score isn't
  // above the lower limit.
  respectProgress->Setup(float(upperLimit), float(lowerLimit));
  respectProgress->SetProgress(float(currentPoints));
}

// ---- change of league

void VersusPopup::OnPointsShown() {
  // Called when the points have finished counting, so that the badge doesn't change while they
  // still run.
  if (progress != LeagueProgress::None) TransitionToNextLeague();
}

// The badge changes first, then the header, the bar and the bonus. All times count from the beginning.
void VersusPopup::TransitionToNextLeague() {
  // The header is gone at 0.45 s and gets its new text at 1.15 s, while it is invisible. The bar
  // moves from 2 s to 2.5 s, and the bonus counts from 2.8 s to 3.3 s.
  constexpr float hideHeaderTime = .15f, showHeaderTime = 1.15f, showProgressTime = 2, countBonusTime = 2.8f;  // s
  if (progress == LeagueProgress::Up) FlipIcon();
  else FadeIcon();
  const auto showBonus = [label = perksPercentageLabel](int percent) { label->SetText(Percentage(percent)); };
  const auto previousBonus = [bonus = BonusOf(previousLeague)] { return bonus; };  // the value from which the label counts
  const auto countBonus = Tween::Value<int>(perksPercentageLabel, previousBonus, showBonus, BonusOf(currentLeague), .5f);

  const Ref<Sequence> sequence = Sequence::Create();
  sequence->Insert(hideHeaderTime, Tween::Fade(headerHeadline, 0, .3f));
  // SetLeague also sets the badge again, which does no harm: both FlipIcon and FadeIcon have
  // already changed it to the current league by this time.
  sequence->InsertCallback(showHeaderTime, To(this, [this] { SetLeague(currentLeague); }));
  sequence->Insert(showHeaderTime, Tween::Fade(headerHeadline, 1, .3f));
  sequence->InsertCallback(showProgressTime, To<&VersusPopup::AnimateNewProgress>(this));
  sequence->Insert(countBonusTime, countBonus->SetEase(Ease::Linear));
  sequence->SetUnscaled();
  transitionTweens.push_back(sequence);
}

// The bar begins at the limit that the player has crossed: the lower one after a promotion, otherwise the upper one.
void VersusPopup::AnimateNewProgress() {
  const bool isPromotion = progress == LeagueProgress::Up;
  const size_t next = size_t(versus->GetLeagueIndex(currentLeague)) + 1;
  // After a relegation there is a league above the current one, since the player has just left it,
  // so at(next) finds it. With a limit of 100 points, a promotion to 120 fills the bar from 100 to
  // 120, and a relegation to 80 empties it from 100 to 80.
  const int crossedLimit = isPromotion ? currentLeague->pointsToReach : versus->leagues.at(next)->pointsToReach;
  SetProgress(currentLeague, crossedLimit);
  respectProgress->AnimateToValue(float(score), .5f);
  // Only a promotion ends with a flash over the bar.
  if (!isPromotion) return;
  respectFlash->object->SetActive(true);
  respectFlash->SetAlpha(1);
  transitionTweens.push_back(Tween::Fade(respectFlash, 0, .3f)->SetUnscaled());
}

// Promotion: the badge flashes and flips over to the new league.
void VersusPopup::FlipIcon() {
  embers->Play();
  // The glow uses the badge's own picture, so that it has the same shape. It must follow when the
  // badge changes below.
  iconGlow->SetTexture(tierIcon->Picture());
  // Two loops with Yoyo fade the glow in and out again: it is brightest at 0.175 s and gone at 0.3
  // s, so the badge changes behind the fading glow.
  transitionTweens.push_back(Tween::Fade(iconGlow, 1, .125f)->SetLoops(2, LoopType::Yoyo)->SetDelay(.05f)->SetUnscaled());
  for (auto& flareImage : {flare, flareTop}) {
    flareImage->object->SetActive(true);
    flareImage->rect.SetLocalScale(.5f);
    flareImage->SetAlpha(1);
    transitionTweens.push_back(Tween::Scale(&flareImage->rect, 1.4f, 1.25f)->SetEase(Ease::OutCubic)->SetUnscaled());
    transitionTweens.push_back(Tween::Fade(flareImage, 0, 1.15f)->SetEase(Ease::InQuad)->SetUnscaled());
  }
  const Ref<Sequence> sequence = Sequence::Create();
  sequence->AppendInterval(.05f);
  // The badge turns to 50 degrees, gets its new picture at 0.2 s and is back at 0.35 s.
  sequence->Append(Tween::LocalRotate(&tierIcon->rect, {0, 50, 0}, .15f));
  sequence->AppendCallback(To(this, [this] {
    tierIcon->SetFromLeague(currentLeague);
    iconGlow->SetTexture(tierIcon->Picture());
  }));
  sequence->Append(Tween::LocalRotate(&tierIcon->rect, {0, 0, 0}, .15f));
  sequence->SetUnscaled();
  transitionTweens.push_back(sequence);
}

// Relegation: the badge shrinks away, and the lower league's appears after a while.
void VersusPopup::FadeIcon() {
  const Ref<Sequence> sequence = Sequence::Create();
  sequence->Append(Tween::Scale(&tierIcon->rect, 0, .35f)->SetEase(Ease::InQuint));
  // The badge has a scale of 0 here, so the change isn't seen. It grows again from 1.35 s to 1.7
  // s.
  sequence->AppendCallback(To(this, [this] { tierIcon->SetFromLeague(currentLeague); }));
  sequence->AppendInterval(1);
  sequence->Append(Tween::Scale(&tierIcon->rect, 1, .35f)->SetEase(Ease::OutQuint));
  sequence->SetUnscaled();
  transitionTweens.push_back(sequence);
}

// ---- buttons

void VersusPopup::OnCloseClick() {
  Data_Common::Tracking().Event_Race()->LogEvent({.category = {"Versus"}, .action = {"Exit"}});
  ClosePopup();
}
void VersusPopup::Track(const char* button) const {
  Data_Common::Tracking().Event_Race()->LogEvent({.category = {"Versus"}, .action = {"Press"}, .label = {button}});
}
void VersusPopup::OnLeaderboardClick() {
  Track("Leaderboard");
  LeaderboardPopup::ShowLeaderboardPopup(/*closed=*/{}, versus, info);
}
void VersusPopup::OnLeaguesClick() {
  Track("League Info");
  VersusLeaguesPopup::Open(versus, info);
}

void VersusPopup::OnRaceClick() {
  Track("Race");
  // The warning is skipped if a case slot is free, or if the player's settings say to ignore it.
  if (!Cases().AreAllCaseSlotsFull() || UserSettingsData::Ignore_SlotsFullMessage()) return PrepareVersusRace(versus);
  // The callback keeps its own copy of the mode, so it needs no field of this popup when the
  // player answers.
  UIPopupManager::Open(UIPopupType::CaseSlotsFull, /*content=*/{}, To(this, [versus = versus](Ref<UIPopupBase> popup) {
    const auto message = popup.As<MessagePopup>();
    if (!message) return;
    // The player can race anyway, or return to the race list, which shows the case slots.
    if (message->Response() == MessagePopup::MessageResponse::Other) PrepareVersusRace(versus);
    if (message->Response() == MessagePopup::MessageResponse::Confirm) UIPopupManager::CloseAllActivePopups();
  }));
}

void VersusPopup::OnPopupClosed() {
  // The tweens and their callbacks use this popup's widgets, so they must end before it goes away.
  for (auto& tween : transitionTweens) Kill(tween);
  transitionTweens.clear();
  ShowRaceList();  // the code that opens this popup is expected to hide the list
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
