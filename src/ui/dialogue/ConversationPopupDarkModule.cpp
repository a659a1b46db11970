#include "ui/dialogue/ConversationPopupDarkModule.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Colors.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/home/HomeScreen.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ConversationPopupDarkModule);

void ConversationPopupDarkModule::Alignment::Declare(Declaration& d) {
  FIELD(layoutLeftPadding);
  FIELD(layoutRightPadding);
  FIELD(characterAnchorMin);
  FIELD(characterAnchorMax);
  FIELD(characterAnchorPosition);
  FIELD(characterImageContext);
}

void ConversationPopupDarkModule::Declare(Declaration& d) {
  ConversationRevealModule::Declare(d);
  FIELD(m_LayoutRoot);
  FIELD(m_StoryCharacterContainer);
  FIELD(m_TextLeftAlignment);
  FIELD(m_TextRightAlignment);
  FIELD(m_PlayEventButton);
  CALL(OnPlayEventButtonPressed);
}

void ConversationPopupDarkModule::Initialize() {
  ConversationRevealModule::Initialize();
  isSpeakerRight = !isSpeakerRight;  // changes with each line, so that the player notices the new text
  Apply(isSpeakerRight ? m_TextRightAlignment : m_TextLeftAlignment);
  SetButton(ShownButtonCopy());
  m_PlayEventButton->object->SetActive(false);
}

void ConversationPopupDarkModule::Apply(const Alignment& alignment) {
  Vector4 padding = m_LayoutRoot->Padding();  // left, top, right, bottom
  padding.x = float(alignment.layoutLeftPadding);
  padding.z = float(alignment.layoutRightPadding);
  m_LayoutRoot->SetPadding(padding);

  m_StoryCharacterContainer->SetAnchorMin(alignment.characterAnchorMin);
  m_StoryCharacterContainer->SetAnchorMax(alignment.characterAnchorMax);
  m_StoryCharacterContainer->SetAnchoredPosition(alignment.characterAnchorPosition);
  m_StoryCharacterImage->SetOffsetContext(alignment.characterImageContext);
  const float side = isSpeakerRight ? 1 : -1;
  m_StoryCharacterContainer->SetLocalScale(Vector3(side, 1, 1));  // mirrors the portrait at the left: it looks towards the text
  textStartOffset = side * textSlideDistance;                     // the text slides in from the speaker's side
}

// ---- the button to continue

std::string ConversationPopupDarkModule::ShownButtonCopy() const {
  using enum ConversationButtonRule;
  const ConversationButtonRule rule = Popup ? Popup->ButtonRule : Default;
  if (!mShouldShowButton || rule == Never) return "";
  const std::string buttonCopy = GetNextButtonCopy();
  if (!buttonCopy.empty()) return buttonCopy;
  const bool needsButton = rule == Always || (rule == OnlyIfMultiConvo && Popup->IsMultiConvo());
  return needsButton ? UICopy::General_Continue()->copy() : "";
}

void ConversationPopupDarkModule::AnimateIn() {
  SetButton(ShownButtonCopy());  // ButtonRule may have been set after the line
  ConversationRevealModule::AnimateIn();
}

void ConversationPopupDarkModule::AnimateIn_Short() { Reveal(Plate::IsOpen); }

// ---- button to the distance event

// Returns true if the tutorial asks the player to open the daily distance event, and a button can lead there: the tab of events
// isn't open yet, and no popup hides the tabs.
static bool CanPlayEvent() {
  const UserTutorialData& tutorials = Storage::User().TutorialData();
  const bool hasToOpenEvent = tutorials.GetTutorialProgress(Tutorial::DailyDistance) == DailyDistanceStep::OpenEvent;
  if (!hasToOpenEvent || !tutorials.IsTutorialCompleted(Tutorial::EndlessTakedown)) return false;
  const Ref<UIPopupManager> popupManager = UIPopupManager::Instance();
  if (popupManager && popupManager->IsPopupOpen(UIPopupType::Garage_Car)) return false;
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  return home && home->mainNav && home->mainNav->GetSelectedModule() != MainNavModules::Events;
}

void ConversationPopupDarkModule::RevealButton() {
  ConversationRevealModule::RevealButton();
  if (CanPlayEvent()) ShowPlayEventButton();
}

void ConversationPopupDarkModule::ShowPlayEventButton() {
  m_PlayEventButton->object->SetActive(true);
  m_PlayEventButton->PlayRevealAnimation();

  // The button to continue is now the secondary choice, so it gets the colours of widgets/button-quiet.
  const Ref<Image> nextButtonImage = m_NextButton->object->Get<Image>();
  nextButtonImage->SetColor(Color::Hex(0x3A4656));
  nextButtonImage->SetLower(Color::Hex(0x2A3441));
  m_ButtonLabel->SetColor(colors::White);
}

void ConversationPopupDarkModule::OnPlayEventButtonPressed() {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home || !home->mainNav) return;
  home->ParseHistoryTag(HomeHistoryTag{MainNavModules::Events, Data_Gameplay::Challenges().Daily_Distance()->id});
  OnPressNext();
}

// ---- the panel's place

void ConversationPopupDarkModule::SetAnchorAlignment(AnchorAlignment anchor, Vector2 positionOffset) {
  mAnchorAlignment = anchor;
  const Ref<SceneObject> proxy = object->Child("AnchorProxies/" + std::string(EnumNames<AnchorAlignment>::Of(anchor)));
  if (!proxy || Canvas::shape == eShape::Landscape) return;  // in landscape, the panel has a single place
  const engine::RectTransform& proxyRect = RectOf(*proxy);
  repositionPanel->SetPivot(proxyRect.Pivot());
  repositionPanel->SetAnchorMin(proxyRect.AnchorMin());
  repositionPanel->SetAnchorMax(proxyRect.AnchorMax());
  repositionPanel->SetAnchoredPosition(proxyRect.AnchoredPosition() + positionOffset);
}

// A place set by SetAnchorAlignment, and the single place in landscape, take precedence over the line's type.
void ConversationPopupDarkModule::Reposition(Vector2 offset) {
  if (Canvas::shape == eShape::Portrait && mAnchorAlignment == AnchorAlignment::None) ConversationRevealModule::Reposition(offset);
}

// Returns the size that the panel's layout needs for its present contents.
Vector2 ConversationPopupDarkModule::CalculateSizeWithCurrentAnchors() {
  LayOutAll(m_LayoutRoot->rect);
  return m_LayoutRoot->rect.Size();
}

}  // namespace UI::Popups
