/*
 * Shows one event as a card and offers a button to race or to claim a prize while the card is
 * selected. Init has to come first, since the methods that show or judge the event read it without
 * a check. OnSelected then raises or lowers the card and decides between the button and the
 * progress bar. CanGoToRace governs both that button and the room which RaisedOffsets makes for
 * it. Presses and the end of the timer are passed on through OnItemClicked and OnTimerExpired.
 */
#include "ui/events/LiveEventScrollItem.h"
#include "core/extensions/ImageExtensions.h"
#include "core/extensions/TextExtensions.h"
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
  // Both buttons share one handler, so the listener learns which card was pressed but not which
  // button.
  for (auto& pressed : {button, raceButton}) pressed->onClick.Add<&LiveEventScrollItem::OnButtonPressed>(this);
  // SetRaised adds its offset to this resting height, not to the current one, so repeated raising
  // does not add up. With a base of 50 and an offset of 80, the panel goes to 130 each time.
  restrictionsBaseY = carRestrictionInfoPanel->rect.AnchoredPosition().y;
}

void LiveEventScrollItem::AtDestruction() { ReleasePictures(); }

void LiveEventScrollItem::Init(const Shared<LiveEventInfo>& to) {
  event = to;
  // Has to be set before SetItemUI, which depends on it for the border, the garage power and the
  // choice between timer and progress bar.
  isFTUE = event->IsLockedForNewPlayer();
  SetItemUI();
}

void LiveEventScrollItem::OnModuleClose() { eventTimer->Stop(); }

void LiveEventScrollItem::OnButtonPressed() {
  if (isPressable) OnItemClicked(this);
}

// ---- state of the event

bool LiveEventScrollItem::CanBeEntered() const { return event->IsInProgress() && !event->IsRestrictedByGaragePower(); }

// Chain events can be entered while they are open, and afterwards to claim a prize.
static bool IsClosedChainEvent(const LiveEventInfo& event) {
  const auto* chain = dynamic_cast<const ChainEventInfo*>(&event);
  // Events of other types fail the cast and count as not closed.
  return chain && chain->State() != ChainEventInfo::EventState::Open && !chain->HasPrize();
}

// Decides whether the selected card gets its button. Chain events are not tested with
// CanBeEntered, so a waiting prize keeps the button after the event has closed. Community events
// fall under the default and get none.
bool LiveEventScrollItem::CanGoToRace() const {
  if (isFTUE) return false;
  switch (event->GameMode()->GameMode()) {
    case eGameMode::Challenge:
    case eGameMode::SpecialEvent: return CanBeEntered();
    case eGameMode::ChainEvent: return !IsClosedChainEvent(*event);
    default: return false;
  }
}

// ---- contents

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

  eventTimer->Init(event, To(this, [this] { OnTimerExpired(this); }));
  if (isFTUE) SetLockedForFTUE();
  else SetupProgressBar();
}

// Runs at the end of SetItemUI, because it overrides the lock that was set there from the garage
// power alone. The progress bar stays hidden, as SetItemUI has left it.
void LiveEventScrollItem::SetLockedForFTUE() {
  eventTimer->object->SetActive(false);
  garageLockElement->SetActive(true);
}

void LiveEventScrollItem::SetLabels() {
  eventNameLabel->SetText(EventTexts::Name(*event));
  taglineLabel->SetText(EventTexts::Tagline(*event, EventTexts::View::Card));
}

int LiveEventScrollItem::RequiredGaragePower() const {
  // The limit for new players goes before the event's own, even for a community event, which
  // otherwise asks for 0.
  if (isFTUE) return LiveEventInfo::garagePowerForNewPlayers;
  const bool isOpenToAll = event->GameMode()->GameMode() == eGameMode::Community;
  return isOpenToAll ? 0 : event->GameMode()->userLevelRequired;
}

void LiveEventScrollItem::SetCarRestrictions() {
  carRestrictionInfoPanel->SetCarRestriction(event->CarRestrictionCurrent(), RequiredGaragePower(), event);
  if (event->LendsCar()) carRestrictionInfoPanel->ShowLoanCar();
}

// SetupEventBar activates the bar and fills it from 0 on each call. For a chain event it hides the
// bar again, since the simple style has no contents for that type.
void LiveEventScrollItem::SetupProgressBar() { eventProgressBar->SetupEventBar(event, LiveEventProgressBar::Style::Simple); }

// ---- pictures

namespace {

// Names of a card's pictures.
struct CardPictures {
  std::string background = "";
  std::string foreground = "";  // "": none
};

CardPictures PicturesOf(const LiveEventInfo& event) {
  switch (event.GameMode()->GameMode()) {
    // An event with the ID "summer" uses "summer_ThumbBackground", so a challenge needs a picture
    // named after its ID.
    case eGameMode::Challenge: return {.background = event.ID() + "_ThumbBackground"};
    // This cast to a reference throws if it fails, so an event with this mode has to be a
    // ChainEventInfo.
    case eGameMode::ChainEvent: return {.background = dynamic_cast<const ChainEventInfo&>(event).Data()->thumbTextureName};
    case eGameMode::Community: return {.background = "Community_ThumbBackground", .foreground = "Community_ThumbForeground"};
    case eGameMode::SpecialEvent:  // all series share these pictures
      return {.background = "Community_ThumbBackground", .foreground = "HeroEscort_ThumbForeground"};
    default: return {};
  }
}

}  // namespace

void LiveEventScrollItem::InitBackgrounds() {
  // The card can be filled again for another event, so the former pictures are released before
  // their images get new ones.
  ReleasePictures();
  gradientBackground->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, BorderName()));

  const CardPictures pictures = PicturesOf(*event);
  // The banner is requested only after the game's own picture has loaded, so that this picture
  // cannot arrive late and replace the banner. The card may be destroyed in the meantime, hence
  // the check.
  const auto showBanner = To(this, [this] {
    if (!IsDestroyed()) ShowBanner();
  });
  Assets::LoadTextureAsync(ResourceDirectory::uiLiveEvents, pictures.background, thumbBackground, /*fallback=*/nullptr, showBanner);
  thumbForeground->object->SetActive(!pictures.foreground.empty());
  if (!pictures.foreground.empty()) Assets::LoadTextureAsync(ResourceDirectory::uiLiveEvents, pictures.foreground, thumbForeground);
}

void LiveEventScrollItem::ReleasePictures() {
  for (auto& image : {thumbBackground, thumbForeground, gradientBackground}) Assets::UnloadResourcesTexture(image);
}

const char* LiveEventScrollItem::BorderName() const {
  // A lock goes before a prize: if CanBeEntered is false, the card gets the locked border even
  // when HasPrize is true.
  const bool isLocked = isFTUE || !CanBeEntered() || IsClosedChainEvent(*event);
  if (isLocked) return "Border_Locked";
  return event->HasPrize() ? "Border_Claim" : "Border_Open";
}

// Replaces the game's own picture with the server's banner for the event, if it has one.
void LiveEventScrollItem::ShowBanner() {
  const EventImages::Image banner = event->Images().Banner();
  if (!banner) return;
  banner->GetTexture(To(this, [this](Ref<Texture> picture) {
    // The card may also have been destroyed while the banner was on its way.
    if (IsDestroyed()) return;
    // Released only now, so that the card shows the game's own picture until the banner is there.
    Assets::UnloadResourcesTexture(thumbBackground);
    thumbBackground->SetTexture(picture);
    Norv::Extensions::ExtensionsImage::EnvelopeParent(thumbBackground);  // fills the card without distorting the picture
  }));
}

// ---- layout and animations

void LiveEventScrollItem::FitToOrientation(bool isPortrait) {
  constexpr Vector2 portraitSize(321, 331), landscapeSize(444, 302);  // units
  rect.SetSize(isPortrait ? portraitSize : landscapeSize);
  dataContainer->SetLocalScale(isPortrait ? 1.f : 1.2f);
  if (isSelected) SetRaised(true);  // the height depends on the orientation
}

void LiveEventScrollItem::PlayRevealAnimation() { Tween::PunchScale(&rect, Vector3(.12f), .6f, {.vibrato = 4})->SetUnscaled(); }

// Raises or lowers the card, and shows or hides its border with the rotating sheen.
void LiveEventScrollItem::Animate(bool selected) {
  constexpr float turnDuration = 3;  // s
  SetRaised(selected);
  gradientBackgroundMask->object->SetActive(selected);
  const Ref<RectTransform> border = &gradientBackground->rect;
  // The turn below never ends by itself. Without this, a lowered card would keep turning its
  // border, and selecting it again would add a second turn to the first.
  Tween::KillAll(border);
  if (selected)
    Tween::LocalRotate(border, {0, 0, -360}, turnDuration, RotateMode::LocalAxisAdd)->SetEase(Ease::Linear)->SetLoops(-1);
}

// Returns how far the parts move when the card is selected. In landscape, a challenge that can be
// entered gets 20 for the card, 10 for the foreground and 80 for the restrictions; in portrait
// these are 10, 5 and 40.
LiveEventScrollItem::Offsets LiveEventScrollItem::RaisedOffsets() const {
  const bool isCommunity = event->GameMode()->GameMode() == eGameMode::Community;
  const float cardRise = IsPortrait() ? 10 : 20;
  const float buttonHeight = IsPortrait() ? 40 : 80;
  return {.cardY = cardRise,
      .foregroundY = isCommunity ? 0 : cardRise / 2,
      .restrictionsY = CanGoToRace() ? buttonHeight : 0,  // makes room for the button
      .signsX = -7};                                      // moves the signs away from the shining border
}

void LiveEventScrollItem::SetRaised(bool isRaised) {
  constexpr float duration = .5f, signsDuration = .1f;  // s
  const Offsets to = isRaised ? RaisedOffsets() : Offsets();
  for (auto& tween : riseTweens) Kill(tween);  // only these tweens: the reveal animation may be running
  // The targets are fixed positions, not distances, so a call in the middle of a move still ends
  // at the right place.
  riseTweens = {Tween::AnchorMoveY(&rect, to.cardY, duration), Tween::AnchorMoveY(before, to.foregroundY, duration),
      Tween::AnchorMoveY(&carRestrictionInfoPanel->rect, restrictionsBaseY + to.restrictionsY, duration),
      Tween::AnchorMoveX(signs, to.signsX, signsDuration)};
}

// ---- selection

void LiveEventScrollItem::OnSelected(bool selected) {
  // A repeated call with the same value does not restart the animation, but it still refreshes the
  // button and the bar, whose state also depends on the event. UpdateProgressBar reads isSelected,
  // so the flag is set before that call.
  if (selected != isSelected) Animate(selected);
  isSelected = selected;
  SetInternalButton(selected && CanGoToRace());
  UpdateProgressBar();
}

void LiveEventScrollItem::SetInternalButton(bool visible) {
  const bool hasPrize = event->HasPrize();
  raceButton->object->SetActive(visible);
  claimGlow->SetActive(visible && hasPrize);
  if (!visible) return;
  claimBGButton->SetActive(hasPrize);
  openBGButton->SetActive(!hasPrize);
  labelButton->SetText(ButtonLabel());
}

// Hides the bar for locked new players, on a selected community card and where the button takes
// its place. When a card is deselected, a bar hidden for its sake is set up again and fills from
// 0.
void LiveEventScrollItem::UpdateProgressBar() {
  const bool isProgressOnPanel = isSelected && event->GameMode()->GameMode() == eGameMode::Community;
  const bool isButtonInPlace = isSelected && CanGoToRace();
  const bool isVisible = !isFTUE && !isProgressOnPanel && !isButtonInPlace;
  if (!isVisible) eventProgressBar->object->SetActive(false);
  else if (!eventProgressBar->object->IsActive()) SetupProgressBar();  // a visible bar would replay its animation
}

// "Claim", "Race", "Race 2/5", or what it costs to enter a chain event.
std::string LiveEventScrollItem::ButtonLabel() const {
  // The prize is checked first, so a chain event with an unclaimed prize offers the claim and not
  // its next race.
  if (event->HasPrize()) return UICopy::Store_Claim()->copy();
  const std::string raceLabel = UICopy::General_Race()->copy();
  const auto* chain = dynamic_cast<ChainEventInfo*>(event.get());
  if (!chain) return raceLabel;
  if (!chain->HasEnteredEvent()) {
    if (chain->EntryCost() < 1) return UICopy::ChainEvent_FreeEntry()->copy();
    return "<sprite name=Gold_Black> " + StringHelpers::FormatValueCommas(chain->EntryCost());
  }
  const Row<DChainRace> next = chain->GetNextRace();
  if (!next) LogError("ChainRace is null");
  // Trimming leaves exactly one space before the number. Without a next race, the count falls back
  // to 1, so an event with five races shows "Race 1/5".
  return Norv::Extensions::Trim(raceLabel) + " " + std::to_string(next ? next->raceNumber : 1) + "/" +
      std::to_string(chain->Progress().size());
}
