#include "ui/events/LiveEventHeader.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DChainEvent.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "ui/events/CarRestrictionInfoPanel.h"
#include "ui/events/EventItemTimer.h"
#include "ui/events/EventTexts.h"
#include "ui/settings/HelpShiftInfoButton.h"

using namespace engine;

REGISTER(LiveEventHeader);

void LiveEventHeader::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(eventTimer);
  FIELD(taglineLabel);
  FIELD(nameLabel);
  FIELD(infoButton);
  FIELD(nameIcon);
  FIELD(carRestrictionInfoPanel);
  FIELD(headline);
  FIELD(blackBoxSponsor);
  FIELD(specialEventSpecific);
  FIELD(sponsorImage);
  FIELD(headerObjectsToFadeIn);
}

void LiveEventHeader::AtCreation() { ResponsiveOrientationTrigger::OnChanged.Add<&LiveEventHeader::OnOrientationChanged>(this); }

void LiveEventHeader::Setup(const Shared<LiveEventInfo>& event) {
  if (!event) return LogError("The header of the events panel got no event");
  const bool isSpecial = event->GameMode()->GameMode() == eGameMode::SpecialEvent;
  nameIcon->object->SetActive(isSpecial);
  specialEventSpecific->SetActive(isSpecial);
  SetEventName(*event);
  SetupEventTagline(*event);
  SetEventRestrictions(event);
  SetupEventTimer(event);
  SetupSponsor(*event);
  ShowHelp(/*article=*/"");
  object->Get<CanvasGroup>()->SetAlpha(1);
  headline->Animate({.delay = .1f, .force = true});
  FadeInParts();
}

void LiveEventHeader::SetEventName(const LiveEventInfo& event) {
  constexpr size_t longNameLength = 13;
  isNameCramped = EventTexts::Name(event).size() >= longNameLength && event.CarRestrictionCurrent().HasAnyRestrictions();
  FitName();
  nameLabel->SetText(
      event.GameMode()->GameMode() == eGameMode::SpecialEvent ? UICopy::General_Hero()->copy() : EventTexts::Name(event));
}
void LiveEventHeader::FitName() {
  constexpr float crampedScale = .7f;
  const bool hasTemplateChangedSize = nameLabel->FontSize() != fittedNameSize;  // at first, and after a rotation
  if (hasTemplateChangedSize) templateNameSize = nameLabel->FontSize();
  fittedNameSize = isNameCramped ? templateNameSize * crampedScale : templateNameSize;
  nameLabel->SetFontSize(fittedNameSize);
}

void LiveEventHeader::SetupEventTagline(const LiveEventInfo& event) {
  taglineLabel->SetText(event.GameMode()->GameMode() == eGameMode::ChainEvent
          ? EventTexts::ChainTagline(event, /*namesSingleChapter=*/false)
          : EventTexts::Tagline(event));
}

void LiveEventHeader::SetEventRestrictions(const Shared<LiveEventInfo>& event) {
  const bool isCommunity = event->GameMode()->GameMode() == eGameMode::Community;
  carRestrictionInfoPanel->object->SetActive(!isCommunity);
  if (isCommunity) return;
  const bool isSpecial = event->GameMode()->GameMode() == eGameMode::SpecialEvent;
  carRestrictionInfoPanel->SetCarRestriction(event->CarRestrictionCurrent(), isSpecial ? event->GameMode()->userLevelRequired : 1);
  if (event->LendsCar()) carRestrictionInfoPanel->ShowLoanCar();
}

void LiveEventHeader::SetupEventTimer(const Shared<LiveEventInfo>& event) {
  const bool isClosed =
      event->GameMode() == Data_Gameplay::Challenges().Daily_Distance() && !UserTutorialData::IsDistanceEventUnlocked();
  if (isClosed) eventTimer->InitAsLockedNoTimer();
  else eventTimer->Init(event);
}

void LiveEventHeader::SetupSponsor(const LiveEventInfo& event) {
  ReleaseSponsor();
  std::string logo;
  if (const auto* chain = dynamic_cast<DChainEvent*>(event.GameMode().Get()))
    logo = chain->hasSponsor ? chain->logoTextureName : "";
  if (const auto* challenge = dynamic_cast<DChallenge*>(event.GameMode().Get()))
    logo = challenge->hasSponsor ? challenge->logoTextureName : "";
  blackBoxSponsor->SetActive(!logo.empty());
  if (!logo.empty()) sponsorImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, logo));
}
void LiveEventHeader::ReleaseSponsor() {
  if (sponsorImage->GetTexture()) Assets::UnloadResourcesTexture(sponsorImage);
}

void LiveEventHeader::FadeInParts() {
  for (auto& part : headerObjectsToFadeIn) {
    Tween::KillAll(part);
    part->SetAlpha(0);
    Tween::Fade(part, 1, .7f)->SetDelay(1);
  }
}

void LiveEventHeader::ShowHelp(const std::string& article) { infoButton->SetArticle(article); }

void LiveEventHeader::TransitionOut() {
  headline->KillAnimations();
  object->Get<CanvasGroup>()->SetAlpha(0);
  infoButton->object->SetActive(false);
  ReleaseSponsor();
}
