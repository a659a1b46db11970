#include "ui/events/LiveEventHeader.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/race/modes/DChainEvent.h"
#include "game/race/modes/DChallenge.h"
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

static bool IsSeries(const LiveEventInfo& event) { return event.GameMode()->GameMode() == eGameMode::SpecialEvent; }

void LiveEventHeader::Setup(const Shared<LiveEventInfo>& event) {
  if (!event) return LogError("The header of the events panel got no event");
  nameIcon->object->SetActive(IsSeries(*event));
  specialEventSpecific->SetActive(IsSeries(*event));
  SetEventName(*event);
  SetupEventTagline(*event);
  SetEventRestrictions(event);
  SetupEventTimer(event);
  SetupSponsor(*event);
  ShowHelp(/*article=*/"");
  object->Get<CanvasGroup>()->SetAlpha(1);
  headline->Animate({.delay = .1f, .force = true});
  FadeInAfterName(headerObjectsToFadeIn);
}

void LiveEventHeader::SetEventName(const LiveEventInfo& event) {
  constexpr int longNameLength = 13;  // characters
  // All series are called "Hero" here, since the panel below shows the name of the car.
  const std::string name = IsSeries(event) ? UICopy::General_Hero()->copy() : EventTexts::Name(event);
  isNameCramped = CountCharacters(name) >= longNameLength && event.CarRestrictionCurrent().HasAnyRestrictions();
  nameLabel->SetText(name);
  FitName();
}
void LiveEventHeader::FitName() {
  constexpr float crampedScale = .7f;
  // The template sets the font size at first and after each rotation. So a size that wasn't set here is the template's.
  const bool isSizeFromTemplate = nameLabel->FontSize() != fittedNameSize;
  if (isSizeFromTemplate) templateNameSize = nameLabel->FontSize();
  fittedNameSize = isNameCramped ? templateNameSize * crampedScale : templateNameSize;
  nameLabel->SetFontSize(fittedNameSize);
}

void LiveEventHeader::SetupEventTagline(const LiveEventInfo& event) {
  taglineLabel->SetText(EventTexts::Tagline(event, EventTexts::View::Panel));
}

void LiveEventHeader::SetEventRestrictions(const Shared<LiveEventInfo>& event) {
  const bool isCommunity = event->GameMode()->GameMode() == eGameMode::Community;
  carRestrictionInfoPanel->object->SetActive(!isCommunity);
  if (isCommunity) return;
  // The panels of other events show the required garage power themselves.
  constexpr int noPowerRequired = 1;  // the garage power of new players
  carRestrictionInfoPanel->SetCarRestriction(
      event->CarRestrictionCurrent(), IsSeries(*event) ? event->GameMode()->userLevelRequired : noPowerRequired);
  if (event->LendsCar()) carRestrictionInfoPanel->ShowLoanCar();
}

void LiveEventHeader::SetupEventTimer(const Shared<LiveEventInfo>& event) {
  if (event->IsLockedForNewPlayer()) eventTimer->InitAsLockedNoTimer();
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
void LiveEventHeader::ReleaseSponsor() { Assets::UnloadResourcesTexture(sponsorImage); }

void LiveEventHeader::FadeInAfterName(const std::vector<Ref<CanvasGroup>>& parts) {
  for (auto& part : parts) {
    Tween::KillAll(part);
    part->SetAlpha(0);
    Tween::Fade(part, 1, .7f)->SetDelay(1);
  }
}

void LiveEventHeader::ShowHelp(const std::string& article) { infoButton->SetArticle(article); }

void LiveEventHeader::TransitionOut() {  // without a fade, since the header of the next panel appears in the same place
  headline->KillAnimations();
  object->Get<CanvasGroup>()->SetAlpha(0);
  infoButton->object->SetActive(false);
  ReleaseSponsor();
}
