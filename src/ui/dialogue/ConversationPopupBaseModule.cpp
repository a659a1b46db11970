/*
 * Fills a conversation panel with a line's texts and pictures, and decides where the panel stands
 * on the screen. ParseData stores the line and its speaker, and then Initialize passes them to the
 * parts that the template has. The place comes either from an element that the panel follows,
 * which takes precedence, or from the line, after which KeepClearOf may push the panel aside. Both
 * elements are remembered, so that AdaptToScreen can repeat the placement. ParseData forgets the
 * avoided element but keeps the followed one, so KeepClearOf has to be called again for each line.
 */
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include <optional>
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "game/profile/UserData.h"
#include "toolkit/assets/Assets.h"
#include "ui/dialogue/BoxIn.h"
#include "ui/dialogue/ConversationPopup.h"

using namespace engine;

namespace UI::Popups {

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

// Initialize comes last because it reads the line, the parameters and the speaker stored here. For
// the first line previousCharacter is null; if the same character goes on speaking, it equals
// character.
void ConversationPopupBaseModule::ParseData(const ConversationLine& newLine, const std::vector<std::string>& params) {
  previousCharacter = std::exchange(character, newLine.Character());
  line = newLine;
  copyParams = params;
  avoidedElement = nullptr;
  Initialize();
}

void ConversationPopupBaseModule::SetupClickthroughButton(bool blocksClickthrough) {
  if (const Ref<engine::CanvasGroup> group = CanvasGroup()) group->SetInteractable(blocksClickthrough);
  if (clickThroughButton) clickThroughButton->SetActive(blocksClickthrough);
}

void ConversationPopupBaseModule::OnPressNext() {
  if (Popup) Popup->OnNextPressed();
}

// ---- contents

void ConversationPopupBaseModule::Initialize() {
  // SetBackground isn't among these steps, so a panel that needs the line's background picture has
  // to call it separately.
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

// The player's name is filled in after the other placeholders. A parameter may therefore contain
// {playername} itself, and the name never passes through FillPlaceholders.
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
  // A line without a picture leaves the present one in place. The missing image part is reported
  // only if there is a picture to show.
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

// Full-screen scenes use the plain badge, which suits pictures; panels use the black one.
static std::string BadgeOf(Row<DStoryCharacter> character, const ConversationLine& line) {
  if (!character) return "";
  return line.IsOf(DConvoData::eConversationType::Full) ? character->badge : character->badgeBlack;
}

// Without a speaker, the texts are emptied and the badge is hidden, so nothing remains of the
// previous speaker.
void ConversationPopupBaseModule::SetCharacterInfo() {
  if (characterName) characterName->SetText(character ? character->NameSplit() : "");
  if (characterRole) characterRole->SetText(character ? character->DescriptionSplit() : "");
  if (!badge) return;
  Assets::UnloadResourcesTexture(badge);
  const std::string badgeName = BadgeOf(character, line);
  const Ref<Texture> texture = badgeName.empty() ? nullptr : Assets::LoadTexture(ResourceDirectory::uiCharacterBadges, badgeName);
  badge->SetTexture(texture);
  // A badge whose texture is Assets::avatarMissingTexture is hidden, just like a missing one.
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
  constexpr float maxShift = .3f;  // up or down from the middle, as a fraction of the screen's height
  const float screenHeight = Canvas::shape == eShape::Portrait ? 1920.f : 1080.f;  // units
  const float height = line.convo ? line.convo->PositionOffset() : 0;              // from -1 at the bottom to 1 at the top
  // In portrait, a height of 1 gives 1920 * .3 = 576 units above the middle; in landscape, -1
  // gives -324. The height is computed anew, but offset.x is added to the present x, so repeated
  // calls with such an offset add up unless x is reset first, as AdaptToScreen does.
  repositionPanel->SetAnchoredPosition(Vector2(repositionPanel->AnchoredPosition().x, screenHeight * maxShift * height) + offset);
}

void ConversationPopupBaseModule::ChangePanelSize(Ref<engine::RectTransform> target) {
  if (!target || !object->IsActive()) return;
  // Read before the new target is stored: only the first target has to wait for the layout, while
  // later ones move the panel at once.
  const bool isFollowing = bool(followedElement);
  followedElement = target;
  if (isFollowing) MoveToFollowedElement();
  else StartRoutine(MoveAfterLayout());
}

Routine ConversationPopupBaseModule::MoveAfterLayout() {
  co_await EndOfFrame();  // a new panel is laid out only at the end of the frame
  MoveToFollowedElement();
}

void ConversationPopupBaseModule::MoveToFollowedElement() {
  // Tested again here, since MoveAfterLayout arrives later than the check in ChangePanelSize.
  if (!followedElement || !repositionPanel) return;
  repositionPanel->SetPivot(followedElement->Pivot());
  repositionPanel->SetSize(followedElement->Size());
  repositionPanel->SetPosition(followedElement->Position());
}

// Returns by how much the panel has to move so that it lies beside, below or above the obstacle; 0 if there is no room for it.
static Vector2 ShortestWayOut(const Box& panel, const Box& obstacle, const Box& bounds) {
  constexpr float gap = 20;  // units
  // Example: the panel spans x 0 to 100 and y 0 to 50, the obstacle x 80 to 200 and y 20 to 40.
  // The moves are then 40 left, 220 right, 50 down and 60 up. Left wins if it fits; if the bounds
  // begin at x = 0 it doesn't, and the panel goes down by 50.
  const Vector2 moves[] = {
      {obstacle.min.x - gap - panel.max.x, 0},  // left
      {obstacle.max.x + gap - panel.min.x, 0},  // right
      {0, obstacle.min.y - gap - panel.max.y},  // down
      {0, obstacle.max.y + gap - panel.min.y},  // up
  };
  std::optional<Vector2> shortest;
  for (const Vector2& move : moves) {
    const Box movedPanel{panel.min + move, panel.max + move};
    // Cutting the panel off at the bounds changes nothing only if it lies wholly inside them.
    const bool fits = movedPanel.Intersection(bounds) == movedPanel;
    if (fits && (!shortest || glm::length(move) < glm::length(*shortest))) shortest = move;
  }
  return shortest.value_or(Vector2(0));
}

void ConversationPopupBaseModule::KeepClearOf(const engine::RectTransform& element) {
  const Ref<engine::RectTransform> parentRect = repositionPanel ? repositionPanel->ParentRect() : nullptr;
  if (!parentRect) return;
  // Stored even if nothing is covered now, because the two may overlap once the screen has another
  // size.
  avoidedElement = &element;
  // Both boxes are in the parent's coordinates, so the resulting move can simply be added to the
  // anchored position.
  const Box panel = BoxIn(*parentRect, *repositionPanel);
  const Box obstacle = BoxIn(*parentRect, element);
  const Vector2 overlap = panel.Intersection(obstacle).Size();
  // Both sides must be positive: boxes that merely touch don't count, and the panel then stays,
  // even if it is closer than the gap.
  const bool isCovered = overlap.x > 0 && overlap.y > 0;
  if (!isCovered) return;
  const Vector2 move = ShortestWayOut(panel, obstacle, parentRect->Rect());
  repositionPanel->SetAnchoredPosition(repositionPanel->AnchoredPosition() + move);
}

void ConversationPopupBaseModule::AdaptToScreen(Vector2 offset) {
  if (!repositionPanel) return;
  if (followedElement) return MoveToFollowedElement();
  repositionPanel->SetAnchoredPosition({0, repositionPanel->AnchoredPosition().y});  // KeepClearOf may have moved it to the side
  Reposition(offset);
  // Comes after Reposition, so that the way out is measured from the new place and not from the
  // old one.
  if (avoidedElement) KeepClearOf(*avoidedElement);
}

}  // namespace UI::Popups
