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
  CALL(OnSocialMediaButtonPressed);
}

void EventPanel::AtCreation() { socialMediaButton->onClick.Add<&EventPanel::OnSocialMediaButtonPressed>(this); }
void EventPanel::AtDestruction() {
  for (auto* textures : {&backgrounds, &carOverlays})
    for (auto& [name, texture] : *textures) Assets::UnloadResourcesTexture(texture);
}

void EventPanel::Init(const Shared<LiveEventInfo>& to) {
  if (!to) return;
  event = to;
  object->SetAsLastSibling();
  object->SetSiblingIndex(object->SiblingIndex() - 1);  // the carousel stays on top
  eventHeader->Setup(event);
  ResetUI();
  ShowEvent();
  FadeInObjects();
}

void EventPanel::ResetUI() {
  if (progressBar) progressBar->object->SetActive(false);
  garageRestrictionContainer->SetActive(false);
  socialMediaButton->object->SetActive(false);
}

Ref<HomeLiveEventsModule> EventPanel::EventsTab() const {
  return object->Get<HomeLiveEventsModule>(Scope::Ancestors, Inactive::Include);
}

// ---- fades

void EventPanel::FadeIn(float duration) {
  object->SetActive(true);
  Tween::KillAll(object->Get<CanvasGroup>());
  Tween::Fade(object->Get<CanvasGroup>(), 1, duration);
}
void EventPanel::TransitionOut(float duration) {
  Tween::KillAll(object->Get<CanvasGroup>());
  Tween::Fade(object->Get<CanvasGroup>(), 0, duration)->OnComplete(To(this, [this] { object->SetActive(false); }));
  eventHeader->TransitionOut();
}

void EventPanel::FadeInObjects() {
  for (auto& part : objectsToFadeIn) {
    Tween::KillAll(part);
    part->SetAlpha(0);
    Tween::Fade(part, 1, .7f)->SetDelay(1);
  }
}

// ---- pictures

void EventPanel::SetBackground(const std::string& fileNameRoot) {
  const std::string name = fileNameRoot + "_Background";
  backgroundName = name;
  const auto show = [this, name](Ref<Texture> texture) {  // no-op if another event has been selected meanwhile
    const Ref<HomeLiveEventsModule> tab = EventsTab();
    if (name == backgroundName && tab->ActivePanel() == this)
      tab->object->Get<EventsBackground>(Scope::Descendants, Inactive::Include)->RefreshBackground(texture);
  };
  for (auto& [cachedName, texture] : backgrounds)
    if (cachedName == name) return show(texture);
  Assets::Instance()->StartRoutine(Assets::LoadTextureAsync(
      ResourceDirectory::uiBackgrounds, name, /*fallback=*/nullptr, To(this, [this, name, show](Ref<Texture> texture) {
        if (IsDestroyed()) return Assets::UnloadResourcesTexture(texture);
        if (!texture) return LogError("Background texture of an event not found: " + name);
        backgrounds.emplace_back(name, texture);
        show(texture);
      })));
}
void EventPanel::SetCarOverlay(const std::string& fileNameRoot) {
  const std::string name = fileNameRoot + "_CarOverlay";
  for (auto& [cachedName, texture] : carOverlays)
    if (cachedName == name) return carOverlayImage->SetTexture(texture);
  const Ref<Texture> texture = Assets::LoadTexture(ResourceDirectory::uiLiveEvents, name);
  if (!texture) return LogError("Car overlay texture not found for event " + event->ID());
  carOverlays.emplace_back(name, texture);
  carOverlayImage->SetTexture(texture);
}
void EventPanel::SetCharacterOverlay(const std::string& characterId) {
  if (!characterId.empty()) DStoryCharacter::LoadCharacterToRawImage(characterOverlayImage, characterId);
  characterOverlayImage->SetAlpha(characterId.empty() ? 0 : 1);
}

// ---- optional parts

void EventPanel::ShowGaragePowerRestriction(int garagePowerRequired) {
  garageRestrictionContainer->SetActive(true);
  garageRestrictionLabel->SetText(UICopy::Events_Tutorial_Garage_Lock()->Vars(garagePowerRequired));
  garageLogoRestrictionLabel->SetText(std::to_string(garagePowerRequired));
}

void EventPanel::SetupSponsorSocialLink(const std::string& url, const std::string& socialCopy) {
  const bool hasLink = !url.empty() && !socialCopy.empty();
  socialMediaButton->object->SetActive(hasLink);
  if (!hasLink) return;
  socialMediaURL = url;
  socialMediaLabel->SetText(Data_UI::Copy().Item(socialCopy)->copy());
}
void EventPanel::OnSocialMediaButtonPressed() { Main::OpenExternalURL(socialMediaURL); }
