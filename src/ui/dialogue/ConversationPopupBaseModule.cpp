#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/UserData.h"
#include "toolkit/assets/Assets.h"
#include "ui/dialogue/BoxIn.h"
#include "ui/dialogue/ConversationPopup.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ConversationPopupSmallModule);

void ConversationPopupBaseModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  OPTIONAL(backgroundImage);
  OPTIONAL(characterImage);
  OPTIONAL(badge);
  OPTIONAL(characterName);
  OPTIONAL(characterRole);
  OPTIONAL(titleText);
  OPTIONAL(bodyText);
  OPTIONAL(clickThroughButton);
  OPTIONAL(repositionPanel);
  CALL(OnPressNext);
}

void ConversationPopupBaseModule::AtDestruction() {
  for (auto& image : {backgroundImage, characterImage, badge})
    if (image) Assets::UnloadResourcesTexture(image);
  UIModule::AtDestruction();
}

void ConversationPopupBaseModule::ParseData(const ConversationLine& newLine, const std::vector<std::string>& params) {
  previousCharacter = std::exchange(character, newLine.Character());
  line = newLine;
  copyParams = params;
  avoidedElement = nullptr;
  Initialize();
}

void ConversationPopupBaseModule::SetupClickthroughButton(bool blocksClickthrough) {
  if (Ref<engine::CanvasGroup> group = CanvasGroup())
    group->SetInteractable(blocksClickthrough);  // false: disables the panel's buttons
  if (clickThroughButton) clickThroughButton->SetActive(blocksClickthrough);
}
void ConversationPopupBaseModule::OnPressNext() {
  if (Popup) Popup->OnNextPressed();
}

// ---- contents

void ConversationPopupBaseModule::Initialize() {
  SetTitle();
  SetDescription();
  SetCharacterInfo();
  SetCharacterImage();
}

void ConversationPopupBaseModule::SetTitle() {
  if (!titleText) return;
  const std::string title = FillPlaceholders(line.Title());
  titleText->SetText(title);
  titleText->object->SetActive(!title.empty());
}

std::string ConversationPopupBaseModule::GetDescription() const {
  std::string text = FillPlaceholders(line.Body());
  Norv::Extensions::ReplaceAll(text, ReplacementKey_PlayerName, Storage::User().DisplayName());
  return text;
}
void ConversationPopupBaseModule::SetDescription() {
  if (bodyText) bodyText->SetText(GetDescription());
}

void ConversationPopupBaseModule::SetBackground() {
  if (!line.convo) return LogError("ConversationPopupBaseModule::SetBackground convoData is null");
  if (line.convo->backgroundImage.empty()) return;
  if (!backgroundImage) return LogError("ConversationPopupBaseModule::SetBackground backgroundImage is null");
  ShowBackground(line.convo->backgroundImage);
}
void ConversationPopupBaseModule::ShowBackground(const std::string& name) {
  // Loaded before the old picture is released, since both are often the same.
  const Ref<Texture> texture = DStoryCharacter::GetBackgroundImage(name);
  Assets::UnloadResourcesTexture(backgroundImage);
  backgroundImage->SetTexture(texture);
}

// Shows the speaker's name, role and badge. Full-screen scenes use the plain badge, which suits pictures; panels use the black one.
void ConversationPopupBaseModule::SetCharacterInfo() {
  if (characterName) characterName->SetText(character ? character->NameSplit() : "");
  if (characterRole) characterRole->SetText(character ? character->DescriptionSplit() : "");
  if (!badge) return;
  Assets::UnloadResourcesTexture(badge);
  std::string name;
  if (character) name = line.IsOf(DConvoData::eConversationType::Full) ? character->badge : character->badgeBlack;
  const Ref<Texture> texture = name.empty() ? nullptr : Assets::LoadTexture(ResourceDirectory::uiCharacterBadges, name);
  badge->SetTexture(texture);
  badge->object->SetActive(texture && texture != Assets::avatarMissingTexture());
}

void ConversationPopupBaseModule::SetCharacterImage() {
  if (!characterImage) return;
  Assets::UnloadResourcesTexture(characterImage);
  if (character) characterImage->SetTexture(character->GetCharacterImage(line.Mood()));
  characterImage->object->SetActive(bool(character));
}

// ---- position

void ConversationPopupBaseModule::Reposition(Vector2 offset) {
  if (!repositionPanel) return;
  if (followedElement) return MoveToFollowedElement();
  constexpr float maxShift = .3f;  // up or down, as a fraction of the screen's height
  const float screenHeight = Canvas::shape == eShape::Portrait ? 1920.f : 1080.f;  // units
  const float shift = line.convo ? line.convo->PositionOffset() : 0;               // -1 to 1
  repositionPanel->SetAnchoredPosition(Vector2(repositionPanel->AnchoredPosition().x, screenHeight * maxShift * shift) + offset);
}

// Despite its name, this also moves the panel: the panel then follows the target's position and size.
void ConversationPopupBaseModule::ChangePanelSize(Ref<engine::RectTransform> target) {
  if (!target || !object->IsActive()) return;
  const bool isAlreadyPlaced = bool(followedElement);
  followedElement = target;
  if (isAlreadyPlaced) MoveToFollowedElement();
  else StartRoutine(MoveAfterLayout());
}
Routine ConversationPopupBaseModule::MoveAfterLayout() {
  co_await EndOfFrame();  // a new panel is laid out only at the end of the frame
  MoveToFollowedElement();
}
void ConversationPopupBaseModule::MoveToFollowedElement() {
  if (!followedElement || !repositionPanel) return;
  repositionPanel->SetPivot(followedElement->Pivot());
  repositionPanel->SetSize(followedElement->Size());
  repositionPanel->SetPosition(followedElement->Position());
}

// Returns by how much the panel has to move so that it lies beside, below or above the obstacle; 0 if there is no room for it.
static Vector2 ShortestWayOut(const Box& panel, const Box& obstacle, const Box& bounds) {
  constexpr float gap = 20;  // units
  const Vector2 moves[] = {
      {obstacle.min.x - gap - panel.max.x, 0},  // left
      {obstacle.max.x + gap - panel.min.x, 0},  // right
      {0, obstacle.min.y - gap - panel.max.y},  // down
      {0, obstacle.max.y + gap - panel.min.y},  // up
  };
  Vector2 shortest{0};
  for (const Vector2& move : moves) {
    const Box movedPanel{panel.min + move, panel.max + move};
    const bool fits = movedPanel.Intersection(bounds) == movedPanel;
    if (fits && (shortest == Vector2(0) || glm::length(move) < glm::length(shortest))) shortest = move;
  }
  return shortest;
}

void ConversationPopupBaseModule::KeepClearOf(const engine::RectTransform& element) {
  const Ref<engine::RectTransform> parentRect = repositionPanel ? repositionPanel->ParentRect() : nullptr;
  if (!parentRect) return;
  avoidedElement = &element;
  const Box panel = BoxIn(*parentRect, *repositionPanel), obstacle = BoxIn(*parentRect, element);
  const Vector2 overlap = panel.Intersection(obstacle).Size();
  if (overlap.x <= 0 || overlap.y <= 0) return;
  const Vector2 move = ShortestWayOut(panel, obstacle, parentRect->Rect());
  repositionPanel->SetAnchoredPosition(repositionPanel->AnchoredPosition() + move);
}

void ConversationPopupBaseModule::PlaceAgain(Vector2 offset) {
  if (!repositionPanel) return;
  if (followedElement) return MoveToFollowedElement();
  repositionPanel->SetAnchoredPosition({0, repositionPanel->AnchoredPosition().y});  // KeepClearOf may have moved it to the side
  Reposition(offset);
  if (avoidedElement) KeepClearOf(*avoidedElement);
}

void ConversationPopupSmallModule::AnimateIn() { Data_Audio::sounds().UIGameSmallDialogueOpen()->Play(); }

}  // namespace UI::Popups
