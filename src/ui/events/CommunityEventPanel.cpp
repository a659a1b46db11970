#include "ui/events/CommunityEventPanel.h"
#include "core/RandomNorv.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Countries.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/HomeLiveEventsModule.h"

using namespace engine;

// ---- a contributor

REGISTER(CommunityLeaderboardEntry);

void CommunityLeaderboardEntry::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(timeLabel);
  FIELD(nameAndCountryLabel);
  FIELD(contributionLabel);
  FIELD(flagImage);
}

// Returns the country's name in the player's language, or its code if the game doesn't know it.
static std::string CountryName(const std::string& countryCode) {
  const std::string id = ToUpper(countryCode);
  const Row<DCopy> country = Data_UI::Countries().Item(id).Get();
  const std::string name = country ? country->copy() : "";
  return name.empty() ? id : name;
}

void CommunityLeaderboardEntry::Spawn(const CommunityContributor& contributor, float age) {
  contributionTime = Clock::time - age;
  timeLabel->SetText(UICopy::General_Just_Now()->copy());
  nameAndCountryLabel->SetText(contributor.UserDisplayName + " | " + CountryName(contributor.Country));
  contributionLabel->SetText("+" + StringHelpers::FormatValueCommas(contributor.CommunityContribution));
  flagImage->SetSprite(contributor.CountryFlag());

  object->SetActive(true);
  Tween::KillAll(&rect);
  rect.SetAnchoredPosition({0, topY});
  const Ref<CanvasGroup> canvasGroup = object->Get<CanvasGroup>();
  canvasGroup->SetAlpha(0);
  Tween::Fade(canvasGroup, 1, .5f);
}

void CommunityLeaderboardEntry::MoveDown() {
  timeLabel->SetText(UICopy::General_Seconds_Ago()->Vars(int(std::lround(Clock::time - contributionTime))));
  Tween::AnchorMoveY(&rect, rect.AnchoredPosition().y - rowHeight, .3f)->OnComplete(To(this, [this] {
    if (rect.AnchoredPosition().y < bottomY) object->SetActive(false);
  }));
}

// ---- the panel

REGISTER(CommunityEventPanel);

void CommunityEventPanel::Declare(Declaration& d) {
  EventPanel::Declare(d);
  FIELD(communityDescriptionLabel);
  FIELD(noContributorsLabel);
  FIELD(currentScoreLabel);
  FIELD(justAddedScoreLabel);
  FIELD(entryToClone);
  FIELD(clothScroller);
  FIELD(scoreBanner);
  FIELD(clothOverlayImage);
  FIELD(emberBurst);
}
void CommunityEventPanel::AtDestruction() {
  Assets::UnloadResourcesTexture(clothOverlayImage);
  EventPanel::AtDestruction();
}
void CommunityEventPanel::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&CommunityEventPanel::OnOrientationChanged>(this);
}
void CommunityEventPanel::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&CommunityEventPanel::OnOrientationChanged>(this);
}

void CommunityEventPanel::ShowEvent() {
  StopRoutines();
  SetBackground("SpecialEvent");
  SetCarOverlay("Escort RS1600");  // the car that the next series awards
  SetCharacterOverlay("");
  Assets::UnloadResourcesTexture(clothOverlayImage);
  clothOverlayImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, "Community_OverlayForeground"));

  community = std::dynamic_pointer_cast<CommunityEventInfo>(LiveEventData());
  if (community->Target() < 1) {
    LogError("Community Panel Error: Target value incorrect: " + std::to_string(community->Target()));
    community = nullptr;
    return;
  }
  const std::string goalText = Data_Events::Community().TakedownIntro()->DescriptionSplit();
  communityDescriptionLabel->SetText(DCopy::GetVars(goalText, StringHelpers::FormatValueCommas(community->Target())));
  justAddedScoreLabel->SetText("");
  PoolEntries();

  // Continues from the total that the panel showed last, unless that is too old or belongs to another event.
  const bool canContinue = shownTotal >= community->StartTotal() && shownTotal <= community->CurrentTotal();
  if (!canContinue) shownTotal = community->StartTotal();
  WriteTotal(shownTotal);
  for (auto& part : {clothScroller, scoreBanner}) part->SetWidth(FullClothWidth());
  ShowCloth(/*duration=*/2);
  StartRoutine(RotateContributors());
}

void CommunityEventPanel::PoolEntries() {
  entryToClone->object->SetActive(false);
  while (rows.size() < rowCount)
    rows.push_back(entryToClone->object->Copy(entryToClone->object->Parent())->Get<CommunityLeaderboardEntry>());
  for (auto& row : rows) row->object->SetActive(false);
}

// ---- the cloth

float CommunityEventPanel::FullClothWidth() const { return RectOf(*clothScroller->object->Parent()).Width(); }

// The cloth covers as much of the car as is missing from the goal.
void CommunityEventPanel::ShowCloth(float duration) {
  const float missingPart = 1 - Clamp01(float(shownTotal / community->Target()));
  for (auto& part : {clothScroller, scoreBanner}) {
    Tween::KillAll(part);
    Tween::Size(part, {FullClothWidth() * missingPart, part->Size().y}, duration);
  }
}

void CommunityEventPanel::OnOrientationChanged(bool) {
  if (community) ShowCloth(/*duration=*/.25f);
}

// ---- contributions: the panel adds them to the shown total one by one, and then requests new contributions

Routine CommunityEventPanel::RotateContributors() {
  const std::vector<CommunityContributor> contributors = community->Contributors();  // a copy, since a refresh replaces the list
  noContributorsLabel->object->SetActive(contributors.empty());
  for (size_t i = 0; i < contributors.size(); ++i) {
    const bool isUpToDate = shownTotal >= community->CurrentTotal();
    if (isUpToDate) break;  // can happen before the last contribution, since ShowEvent may continue from a previously shown total

    constexpr float minInterval = 1;                          // s
    const float pause = i ? RandomNorv::Range(.5f, 2.f) : 1;  // s; random, as if the contributions were arriving now
    co_await Seconds(minInterval + pause);
    for (auto& row : rows)
      if (row->object->IsSwitchedOn()) row->MoveDown();
    constexpr float moveDuration = .5f;  // s
    co_await Seconds(moveDuration);
    SpawnContributor(contributors[i], /*age=*/pause);  // as if the contribution had been made when the pause began
  }

  // ServerCallFiltering blocks repeated calls without pauses of MAX_TIME between them.
  const double minRefreshInterval = ServerCallFiltering::MAX_TIME + 1;
  constexpr float minPause = 2;  // s, in which the last contribution can be read
  co_await Seconds(std::max(minPause, float(lastRefresh + minRefreshInterval - Clock::time)));
  RefreshCommunityData();  // OnCommunityRefreshed starts this routine again
}

void CommunityEventPanel::SpawnContributor(const CommunityContributor& contributor, float age) {
  const auto unusedRow = std::ranges::find_if(rows, [](auto& row) { return !row->object->IsSwitchedOn(); });
  if (unusedRow != rows.end()) (*unusedRow)->Spawn(contributor, age);
  AddContribution(contributor.CommunityContribution);
}

void CommunityEventPanel::AddContribution(float contribution) {
  constexpr float countUpLimit = 10;  // takedowns; counting up larger contributions would take too long
  const double previousTotal = shownTotal;
  shownTotal += double(contribution);
  if (contribution < countUpLimit) StartRoutine(CountUp(previousTotal));
  else WriteTotal(shownTotal);
  ShowCloth(/*duration=*/.1f);
  emberBurst->Play();
  FlyToTotal(contribution);
  if (shownTotal >= community->Target()) RefreshEventsModule();
}

// The label with the contribution appears below the total, moves up to it and fades.
void CommunityEventPanel::FlyToTotal(float contribution) {
  constexpr float startY = -160;          // units; at 0, the label is beside the total
  constexpr float flightDuration = 1.1f;  // s
  justAddedScoreLabel->SetText("+" + StringHelpers::FormatValueCommas(contribution));
  justAddedScoreLabel->SetAlpha(1);
  justAddedScoreLabel->rect.SetLocalScale(0.f);
  justAddedScoreLabel->rect.SetAnchoredPosition({0, startY});
  Tween::Scale(&justAddedScoreLabel->rect, 1.5f, .25f);
  Tween::AnchorMoveY(&justAddedScoreLabel->rect, 0, flightDuration);
  Tween::Fade(justAddedScoreLabel, 0, flightDuration);
}

void CommunityEventPanel::WriteTotal(double total) { currentScoreLabel->SetText(StringHelpers::FormatValueCommas(total)); }

// Counts the label up from this total to shownTotal one by one, with a small pop each.
Routine CommunityEventPanel::CountUp(double count) {
  constexpr float popDuration = .05f;  // s
  while (count < shownTotal) {
    count = std::min(count + 1, shownTotal);
    WriteTotal(count);
    Tween::KillAll(&currentScoreLabel->rect);
    currentScoreLabel->rect.SetLocalScale(1.15f);
    Tween::Scale(&currentScoreLabel->rect, 1, popDuration);
    co_await Seconds(2 * popDuration);
  }
}

// ---- requests to the server

void CommunityEventPanel::RefreshCommunityData() {
  lastRefresh = Clock::time;
  Progress().RefreshCommunityEvents(To<&CommunityEventPanel::OnCommunityRefreshed>(this));
}

void CommunityEventPanel::OnCommunityRefreshed(Row<DServerCall>, int error) {
  if (IsDestroyed() || !object->IsActive() || UIScreenManager::CurrentScreen() != UIScreenType::Home) return;
  if (error != ErrorCode::SUCCESS) return;  // doesn't try again, since the error message would return each time
  if (!community || !community->IsValid) return RefreshEventsModule();
  StopRoutines();  // if the player has left the panel and returned meanwhile, ShowEvent has already started the routine
  StartRoutine(RotateContributors());
}

void CommunityEventPanel::RefreshEventsModule() {
  StopRoutines();
  EventsTab()->RefreshEventsData();
}
