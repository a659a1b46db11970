/*
 * Fills the header of an event panel from one event and clears it again. Setup can run for another
 * event without TransitionOut in between, since it releases the former logo and restores the alpha
 * itself. The size of the name is handled apart from the rest: isNameCramped and normalNameSize
 * outlast Setup, so that a turn of the screen can fit the name again without the event.
 */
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
  // A null event leaves the header as it was, with the contents of the former event.
  if (!event) return LogError("Could not initialise Live Event Header, event data is null");
  nameIcon->object->SetActive(IsSeries(*event));
  specialEventSpecific->SetActive(IsSeries(*event));
  SetEventName(*event);
  SetupEventTagline(*event);
  SetEventRestrictions(event);
  SetupEventTimer(event);
  SetupSponsor(*event);
  HideHelp();  // the panels of some events then choose an article
  // TransitionOut leaves the alpha at 0, so a reused header would stay invisible without this.
  object->Get<CanvasGroup>()->SetAlpha(1);
  headline->Animate({.delay = .1f, .force = true});
  FadeInAfterName(headerObjectsToFadeIn);
}

// ---- name

void LiveEventHeader::SetEventName(const LiveEventInfo& event) {
  constexpr int longNameLength = 13;  // characters
  // All series are called "Hero" here, since the panel below shows the name of the car.
  const std::string name = IsSeries(event) ? UICopy::General_Hero()->copy() : EventTexts::Name(event);
  // With car restrictions, a name of 13 characters is cramped and one of 12 is not. Without them,
  // a name of any length keeps its normal size.
  isNameCramped = CountCharacters(name) >= longNameLength && event.CarRestrictionCurrent().HasAnyRestrictions();
  nameLabel->SetText(name);
  FitName();
}

void LiveEventHeader::FitName() {
  constexpr float crampedScale = .7f;
  // Read only while empty, because the label may already hold the reduced size. Reading it on each
  // call would shrink a cramped name again and again, from 40 to 28 to 19.6.
  if (!normalNameSize) normalNameSize = nameLabel->FontSize();
  nameLabel->SetFontSize(isNameCramped ? *normalNameSize * crampedScale : *normalNameSize);
}

void LiveEventHeader::OnOrientationChanged(bool) {
  normalNameSize.reset();  // the template has just set another size
  FitName();
}

// ---- other parts

void LiveEventHeader::SetupEventTagline(const LiveEventInfo& event) {
  taglineLabel->SetText(EventTexts::Tagline(event, EventTexts::View::Panel));
}

void LiveEventHeader::SetEventRestrictions(const Shared<LiveEventInfo>& event) {
  const bool isCommunity = event->GameMode()->GameMode() == eGameMode::Community;
  carRestrictionInfoPanel->object->SetActive(!isCommunity);
  if (isCommunity) return;
  // The panels of other events show the required garage power themselves.
  const int garagePower = IsSeries(*event) ? event->GameMode()->userLevelRequired : 0;
  carRestrictionInfoPanel->SetCarRestriction(event->CarRestrictionCurrent(), garagePower);
  if (event->LendsCar()) carRestrictionInfoPanel->ShowLoanCar();
}

void LiveEventHeader::SetupEventTimer(const Shared<LiveEventInfo>& event) {
  if (event->IsLockedForNewPlayer()) eventTimer->InitAsLockedNoTimer();
  else eventTimer->Init(event);
}

// Returns the name of the sponsor's logo; "" if the event has no sponsor.
static std::string SponsorLogo(const LiveEventInfo& event) {
  DGameMode* const mode = event.GameMode().Get();
  // A cast to the wrong type gives null, so a mode that is neither a chain event nor a challenge
  // falls through to the end.
  if (const auto* chain = dynamic_cast<DChainEvent*>(mode); chain && chain->hasSponsor) return chain->logoTextureName;
  if (const auto* challenge = dynamic_cast<DChallenge*>(mode); challenge && challenge->hasSponsor)
    return challenge->logoTextureName;
  return "";
}

void LiveEventHeader::SetupSponsor(const LiveEventInfo& event) {
  ReleaseSponsor();
  const std::string logo = SponsorLogo(event);
  // The name of the logo decides here, not hasSponsor: a sponsor without a logo name gets no frame
  // either.
  blackBoxSponsor->SetActive(!logo.empty());
  if (!logo.empty()) sponsorImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, logo));
}

void LiveEventHeader::ReleaseSponsor() { Assets::UnloadResourcesTexture(sponsorImage); }

void LiveEventHeader::ShowHelp(const std::string& article) { infoButton->SetArticle(article); }
void LiveEventHeader::HideHelp() { infoButton->SetArticle(""); }

// ---- animations

void LiveEventHeader::FadeInAfterName(const std::vector<Ref<CanvasGroup>>& parts) {
  constexpr float nameDuration = 1, fadeDuration = .7f;  // s
  for (auto& part : parts) {
    // A fade left from an earlier call would go on changing the alpha that is set below.
    Tween::KillAll(part);
    part->SetAlpha(0);
    // The delay matches the second that the name takes, so the parts are fully visible 1.7 s after
    // the call.
    Tween::Fade(part, 1, fadeDuration)->SetDelay(nameDuration);
  }
}

// Hides the header without a fade, since the header of the next panel appears in the same place.
void LiveEventHeader::TransitionOut() {
  // Setup starts the headline with a delay, so its animation may still be waiting or running when
  // the panel is left.
  headline->KillAnimations();
  object->Get<CanvasGroup>()->SetAlpha(0);
  HideHelp();
  ReleaseSponsor();
}
