/*
 * Fills the parts that all event panels share, and loads their pictures. Init runs the whole
 * sequence for an event and leaves the specific parts to the subclass's ShowEvent. Backgrounds
 * load asynchronously and may arrive after the panel has moved on to another event, whereas car
 * overlays load at once; both are kept by name until AtDestruction. FadeIn and TransitionOut
 * animate the same CanvasGroup, so each stops the running fade first.
 */
#include "ui/events/EventPanel.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "game/boot/Main.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/data/sheets/ui/Copy/Events.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/EventsBackground.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/events/LiveEventHeader.h"
#include "ui/events/LiveEventProgressBar.h"

using namespace engine;

void EventPanel::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(eventHeader);
  OPTIONAL(progressBar);
  FIELD(garageRestrictionContainer);
  FIELD(garageRestrictionLabel);
  FIELD(garageLogoRestrictionLabel);
  FIELD(socialMediaLabel);
  FIELD(socialMediaButton);
  FIELD(carOverlayImage);
  FIELD(characterOverlayImage);
  OPTIONAL(objectsToFadeIn);
}

void EventPanel::AtCreation() { socialMediaButton->onClick.Add<&EventPanel::OnSocialMediaButtonPressed>(this); }
void EventPanel::AtDestruction() {
  for (auto* textures : {&backgrounds, &carOverlays})
    for (auto& [name, texture] : *textures) Assets::UnloadResourcesTexture(texture);
  Assets::UnloadResourcesTexture(characterOverlayImage);
}

void EventPanel::Init(const Shared<LiveEventInfo>& to) {
  event = to;
  // Places the panel in front of the other panels, but behind the carousel, which is the last sibling.
  object->SetAsLastSibling();
  // One step back from the end leaves the carousel last again: among 6 siblings, the panel goes to
  // index 5 and then to 4.
  object->SetSiblingIndex(object->SiblingIndex() - 1);

  eventHeader->Setup(event);
  // Must come before ShowEvent, or it would hide the parts that ShowEvent has just turned on.
  ResetUI();
  ShowEvent();
  LiveEventHeader::FadeInAfterName(objectsToFadeIn);
}

void EventPanel::ResetUI() {
  if (progressBar) progressBar->object->SetActive(false);
  garageRestrictionContainer->SetActive(false);
  socialMediaButton->object->SetActive(false);
}

// Inactive ancestors count too, so the tab is also found while it is hidden, for example when a
// background finishes loading late.
Ref<HomeLiveEventsModule> EventPanel::EventsTab() const {
  return object->Get<HomeLiveEventsModule>(Scope::Ancestors, Inactive::Include);
}

// ---- fades

void EventPanel::FadeIn(float duration) {
  object->SetActive(true);
  // Without this, a TransitionOut that is still running would deactivate the panel at its end,
  // although it has been shown again.
  Tween::KillAll(object->Get<CanvasGroup>());
  Tween::Fade(object->Get<CanvasGroup>(), 1, duration);
}

void EventPanel::TransitionOut(float duration) {
  Tween::KillAll(object->Get<CanvasGroup>());
  Tween::Fade(object->Get<CanvasGroup>(), 0, duration)->OnComplete(To(this, [this] { object->SetActive(false); }));
  eventHeader->TransitionOut();
}

// ---- pictures

void EventPanel::SetBackground(const std::string& fileNameRoot) {
  // Set before the lookup, because ShowBackground and OnBackgroundLoaded read it. If "A" is
  // requested and then "B", a late "A_Background" is stored but not shown, since backgroundName is
  // "B_Background" by then.
  backgroundName = fileNameRoot + "_Background";
  if (backgrounds.contains(backgroundName)) return ShowBackground();
  // Captures a copy of the name, as backgroundName may have changed when the texture arrives.
  const auto onLoaded = [this, name = backgroundName](Ref<Texture> texture) { OnBackgroundLoaded(name, texture); };
  Assets::Instance()->StartRoutine(
      Assets::LoadTextureAsync(ResourceDirectory::uiBackgrounds, backgroundName, /*fallback=*/nullptr, To(this, onLoaded)));
}

void EventPanel::OnBackgroundLoaded(const std::string& name, Ref<Texture> texture) {
  // AtDestruction has already emptied its share by now, so a texture that arrives later has to be
  // unloaded here.
  if (IsDestroyed()) return Assets::UnloadResourcesTexture(texture);
  if (!texture) return LogError("Could not find an appropriate Background texture for Challenge Event: " + name);
  const bool isNew = backgrounds.emplace(name, texture).second;
  if (!isNew) Assets::UnloadResourcesTexture(texture);  // the picture was requested twice
  if (name == backgroundName) ShowBackground();         // otherwise, the panel shows another event by now
}

void EventPanel::ShowBackground() {
  const Ref<HomeLiveEventsModule> tab = EventsTab();
  const bool isActive = tab->ActivePanel() == this;  // false if the player has selected another panel's event meanwhile
  // The entry exists on both paths: SetBackground has checked for it, and OnBackgroundLoaded has
  // just stored it or found it there.
  if (isActive) tab->Background()->RefreshBackground(backgrounds.at(backgroundName));
}

void EventPanel::SetCarOverlay(const std::string& fileNameRoot) {
  const std::string name = fileNameRoot + "_CarOverlay";
  // A failed load is stored as null, so the picture isn't loaded again, but the error is logged at
  // each call.
  if (!carOverlays.contains(name)) carOverlays[name] = Assets::LoadTexture(ResourceDirectory::uiLiveEvents, name);
  if (!carOverlays[name]) return LogError("Car overlay texture not found for event " + event->ID());
  carOverlayImage->SetTexture(carOverlays[name]);
}

void EventPanel::SetCharacterOverlay(const std::string& characterId) {
  // Characters aren't kept like the other pictures: the old one is unloaded even if the same
  // character follows.
  Assets::UnloadResourcesTexture(characterOverlayImage);
  if (!characterId.empty()) DStoryCharacter::LoadCharacterToRawImage(characterOverlayImage, characterId);
  // Set in both cases, since an earlier event without a character has left the alpha at 0.
  characterOverlayImage->SetAlpha(characterId.empty() ? 0 : 1);
}

// ---- optional parts

void EventPanel::ShowGaragePowerRestriction(int garagePowerRequired) {
  garageRestrictionContainer->SetActive(true);
  garageRestrictionLabel->SetText(UICopy::Events_Tutorial_Garage_Lock()->Vars(garagePowerRequired));
  garageLogoRestrictionLabel->SetText(std::to_string(garagePowerRequired));
}

void EventPanel::SetupSponsorSocialLink(const std::string& url, const std::string& socialCopy) {
  // Without a link, the previous socialMediaURL stays stored, but its button is hidden.
  const bool hasLink = !url.empty() && !socialCopy.empty();
  socialMediaButton->object->SetActive(hasLink);
  if (!hasLink) return;
  socialMediaURL = url;
  socialMediaLabel->SetText(Data_UI::Copy().Item(socialCopy)->copy());
}
void EventPanel::OnSocialMediaButtonPressed() { Main::OpenExternalURL(socialMediaURL); }
