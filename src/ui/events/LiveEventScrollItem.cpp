#include "ui/events/LiveEventScrollItem.h"
#include "core/extensions/ImageExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/ChainEvent.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Store.h"
#include "game/meta/events/ChainEventInfo.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/CarRestrictionInfoPanel.h"
#include "ui/events/EventItemTimer.h"
#include "ui/events/EventTexts.h"
#include "ui/events/LiveEventProgressBar.h"

using namespace engine;

REGISTER(LiveEventScrollItem);

void LiveEventScrollItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(carRestrictionInfoPanel);
  FIELD(eventNameLabel);
  FIELD(taglineLabel);
  FIELD(carRankLabel);
  FIELD(labelButton);
  FIELD(button);
  FIELD(raceButton);
  FIELD(dataContainer);
  FIELD(gradientBackgroundMask);
  FIELD(before);
  FIELD(signs);
  FIELD(gradientBackground);
  FIELD(thumbBackground);
  FIELD(thumbForeground);
  FIELD(claimGlow);
  FIELD(claimBGButton);
  FIELD(openBGButton);
  FIELD(garageLockElement);
  FIELD(eventTimer);
  FIELD(eventProgressBar);
}

void LiveEventScrollItem::AtCreation() {
  for (auto& pressed : {button, raceButton}) pressed->onClick.Add<&LiveEventScrollItem::OnButtonPressed>(this);
  restrictionsBaseY = carRestrictionInfoPanel->rect.AnchoredPosition().y;
}
void LiveEventScrollItem::AtDestruction() { ReleasePictures(); }

void LiveEventScrollItem::ReleasePictures() {
  for (auto& image : {thumbBackground, thumbForeground, gradientBackground})
    if (image->GetTexture() != banner) Assets::UnloadResourcesTexture(image);  // EventImages owns the banner
}

void LiveEventScrollItem::Init(const Shared<LiveEventInfo>& to) {
  event = to;
  isFTUE = event->IsLockedForNewPlayer();
  SetItemUI();
}
void LiveEventScrollItem::OnModuleClose() { eventTimer->Stop(); }

void LiveEventScrollItem::OnButtonPressed() {
  if (isPressable) OnItemClicked(this);
}

void LiveEventScrollItem::FitToOrientation(bool isPortrait) {
  constexpr Vector2 portraitSize(321, 331), landscapeSize(444, 302);  // units
  rect.SetSize(isPortrait ? portraitSize : landscapeSize);
  dataContainer->SetLocalScale(isPortrait ? 1.f : 1.2f);
  if (isSelected) SetRaised(true);
}

// ---- state of the event

// Chain events can be entered while they are open, and afterwards to claim a prize.
static bool IsClosedChainEvent(const LiveEventInfo& event) {
  const auto* chain = dynamic_cast<const ChainEventInfo*>(&event);
  return chain && chain->State() != ChainEventInfo::EventState::Open && !chain->HasPrize();
}

bool LiveEventScrollItem::CanGoToRace() const {
  if (!event || isFTUE) return false;
  switch (event->GameMode()->GameMode()) {
    case eGameMode::Challenge:
    case eGameMode::SpecialEvent: return CanBeEntered();
    case eGameMode::ChainEvent: return !IsClosedChainEvent(*event);
    default: return false;
  }
}

// ---- display

void LiveEventScrollItem::SetItemUI() {
  object->SetActive(true);
  gradientBackgroundMask->object->SetActive(false);
  carRankLabel->object->SetActive(false);
  claimGlow->SetActive(false);
  raceButton->object->SetActive(false);
  garageLockElement->SetActive(event->IsRestrictedByGaragePower());
  eventProgressBar->object->SetActive(false);
  InitBackgrounds();
  SetLabels();
  SetCarRestrictions();

  if (isFTUE) return SetLockedForFTUE();
  SetupProgressBar();
  eventTimer->Init(event, To(this, [this] { OnTimerExpired(this); }));
}
void LiveEventScrollItem::SetLockedForFTUE() {
  eventTimer->object->SetActive(false);
  garageLockElement->SetActive(true);
}

const char* LiveEventScrollItem::BorderName() const {
  const bool isLocked = isFTUE || !CanBeEntered() || IsClosedChainEvent(*event);
  if (isLocked) return "Border_Locked";
  return event->HasPrize() ? "Border_Claim" : "Border_Open";
}

void LiveEventScrollItem::InitBackgrounds() {
  std::string backgroundName, foregroundName;
  switch (event->GameMode()->GameMode()) {
    case eGameMode::Challenge: backgroundName = event->ID() + "_ThumbBackground"; break;
    case eGameMode::SpecialEvent:
      // All series share these pictures.
      backgroundName = "Community_ThumbBackground";
      foregroundName = "HeroEscort_ThumbForeground";
      break;
    case eGameMode::Community:
      backgroundName = "Community_ThumbBackground";
      foregroundName = "Community_ThumbForeground";
      break;
    case eGameMode::ChainEvent: backgroundName = static_cast<ChainEventInfo&>(*event).Data()->thumbTextureName; break;
    default: break;
  }
  ReleasePictures();
  gradientBackground->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, BorderName()));
  Assets::LoadTextureAsync(ResourceDirectory::uiLiveEvents, backgroundName, thumbBackground, /*fallback=*/nullptr, To(this, [this] {
    if (!IsDestroyed()) ShowBanner();
  }));
  thumbForeground->object->SetActive(!foregroundName.empty());
  if (!foregroundName.empty()) Assets::LoadTextureAsync(ResourceDirectory::uiLiveEvents, foregroundName, thumbForeground);
}

// Replaces the game's own picture with the server's banner for the event, if it has one.
void LiveEventScrollItem::ShowBanner() {
  if (const EventImages::Image serverBanner = event->Images().Banner())
    serverBanner->GetTexture(To(this, [this](Ref<Texture> picture) {
      if (IsDestroyed()) return;
      Assets::UnloadResourcesTexture(thumbBackground);
      banner = picture;
      thumbBackground->SetTexture(banner);
      Norv::Extensions::ExtensionsImage::EnvelopeParent(thumbBackground);  // fills the card without distorting the picture
    }));
}

void LiveEventScrollItem::SetLabels() {
  eventNameLabel->SetText(EventTexts::Name(*event));
  taglineLabel->SetText(EventTexts::Tagline(*event, EventTexts::View::Card));
}

void LiveEventScrollItem::SetCarRestrictions() {
  int requiredLevel = 1;
  if (isFTUE) requiredLevel = LiveEventInfo::garagePowerForNewPlayers;
  else if (event->GameMode()->GameMode() != eGameMode::Community) requiredLevel = event->GameMode()->userLevelRequired;
  carRestrictionInfoPanel->SetCarRestriction(event->CarRestrictionCurrent(), requiredLevel, event);
  if (event->LendsCar()) carRestrictionInfoPanel->ShowLoanCar();
}

void LiveEventScrollItem::SetupProgressBar() { eventProgressBar->SetupEventBar(event, LiveEventProgressBar::Style::Simple); }
void LiveEventScrollItem::PlayRevealAnimation() { Tween::PunchScale(&rect, Vector3(.12f), .6f, {.vibrato = 4})->SetUnscaled(); }

// ---- selection

void LiveEventScrollItem::OnSelected(bool selected) {
  if (selected != isSelected) Animate(selected);
  isSelected = selected;
  SetInternalButton(selected);
}

// Shows or hides the border with its rotating sheen.
void LiveEventScrollItem::Animate(bool selected) {
  gradientBackgroundMask->object->SetActive(selected);
  Tween::KillAll(&gradientBackground->rect);
  if (selected)
    Tween::LocalRotate(&gradientBackground->rect, {0, 0, -360}, 3, RotateMode::LocalAxisAdd)->SetEase(Ease::Linear)->SetLoops(-1);
  SetRaised(selected);
}

// Raises the card; the car in its foreground rises a little further. The badge of the car restrictions makes room for the button,
// and timer and lock move inwards, away from the shining border.
void LiveEventScrollItem::SetRaised(bool isRaised) {
  // All in units.
  const float fullRise = IsPortrait() ? 10 : 20;
  const float rise = isRaised ? fullRise : 0;
  const float carRise = event->GameMode()->GameMode() == eGameMode::Community ? 0 : rise / 2;
  const float roomForButton = IsPortrait() ? 40 : 80;
  const float badgeRise = isRaised && CanGoToRace() ? roomForButton : 0;
  const float signOffset = isRaised ? -7 : 0;
  for (auto& tween : riseTweens) Kill(tween);  // only these tweens: the reveal animation may be running
  riseTweens = {Tween::AnchorMoveY(&rect, rise, .5f), Tween::AnchorMoveY(before, carRise, .5f),
      Tween::AnchorMoveY(&carRestrictionInfoPanel->rect, restrictionsBaseY + badgeRise, .5f),
      Tween::AnchorMoveX(signs, signOffset, .1f)};
}

void LiveEventScrollItem::SetInternalButton(bool visible) {
  const bool isShown = visible && CanGoToRace();
  raceButton->object->SetActive(isShown);
  claimGlow->SetActive(isShown && event->HasPrize());
  if (isShown) {
    claimBGButton->SetActive(event->HasPrize());
    openBGButton->SetActive(!event->HasPrize());
    labelButton->SetText(ButtonLabel());
  }

  const bool isProgressOnPanel = visible && event->GameMode()->GameMode() == eGameMode::Community;
  if (isShown || isProgressOnPanel) eventProgressBar->object->SetActive(false);
  else if (!isFTUE && !eventProgressBar->object->IsActive()) SetupProgressBar();  // a visible bar would replay its animation
}

// "Claim", "Race", "Race 2/5", or what it costs to enter a chain event.
std::string LiveEventScrollItem::ButtonLabel() const {
  if (event->HasPrize()) return UICopy::Store_Claim()->copy();
  const std::string raceLabel = UICopy::General_Race()->copy();
  const auto* chain = dynamic_cast<ChainEventInfo*>(event.get());
  if (!chain) return raceLabel;
  if (!chain->HasEnteredEvent()) {
    if (chain->EntryCost() < 1) return UICopy::ChainEvent_FreeEntry()->copy();
    return "<sprite name=Gold_Black> " + StringHelpers::FormatValueCommas(chain->EntryCost());
  }
  const Row<DChainRace> next = chain->GetNextRace();
  if (!next) LogError("The chain event " + event->ID() + " has no next race");
  return raceLabel + " " + std::to_string(next ? next->raceNumber : 1) + "/" + std::to_string(chain->Progress().size());
}
