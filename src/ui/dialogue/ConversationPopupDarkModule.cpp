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
  FinishReveal();
  ConversationRevealModule::Initialize();
  isSpeakerRight = !isSpeakerRight;  // another side for each line, so that the player notices the new text
  Apply(isSpeakerRight ? m_TextRightAlignment : m_TextLeftAlignment);
  SetButton(ButtonCopy());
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
  m_StoryCharacterContainer->SetLocalScale(Vector3(isSpeakerRight ? 1 : -1, 1, 1));  // characters look towards their text
  m_StoryCharacterImage->SetOffsetContext(alignment.characterImageContext);
  textStartOffset = isSpeakerRight ? textSlideDistance : -textSlideDistance;
}

std::string ConversationPopupDarkModule::ButtonCopy() const {
  using enum ConversationButtonRule;
  const ConversationButtonRule rule = Popup ? Popup->ButtonRule : Default;
  if (!mShouldShowButton || rule == Never) return "";
  const std::string buttonCopy = GetNextButtonCopy();
  const bool needsButton = rule == Always || (rule == OnlyIfMultiConvo && Popup->IsMultiConvo());
  return buttonCopy.empty() && needsButton ? UICopy::General_Continue()->copy() : buttonCopy;
}

void ConversationPopupDarkModule::AnimateIn() {
  SetButton(ButtonCopy());  // ButtonRule may have been set after the line
  ConversationRevealModule::AnimateIn();
}
void ConversationPopupDarkModule::AnimateIn_Short() { Reveal(Plate::IsOpen); }

// ---- button to the distance event

// Returns true if the tutorial asks the player to open the daily distance event, and a button can lead there: the tab of events
// isn't open yet, and no popup hides the tabs.
bool ConversationPopupDarkModule::CanPlayEvent() {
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
  if (!CanPlayEvent()) return;
  // The button to the next line is now the secondary choice, in the style of widgets/button-quiet.
  const Color quietUpper = Color::Hex(0x3A4656), quietLower = Color::Hex(0x2A3441);
  const Ref<Image> nextButtonImage = m_NextButton->object->Get<Image>();
  nextButtonImage->SetColor(quietUpper);
  nextButtonImage->SetLower(quietLower);
  m_ButtonLabel->SetColor(colors::White);
  m_PlayEventButton->object->SetActive(true);
  m_PlayEventButton->PlayRevealAnimation();
}

void ConversationPopupDarkModule::OnPlayEventButtonPressed() {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home || !home->mainNav) return;
  home->ParseHistoryTag(HomeHistoryTag{MainNavModules::Events, Data_Gameplay::Challenges().Daily_Distance()->id});
  OnPressNext();
}

// ---- position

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

// An anchor, and the single place in landscape, take precedence over the line's type.
void ConversationPopupDarkModule::Reposition(Vector2 offset) {
  if (Canvas::shape == eShape::Portrait && mAnchorAlignment == AnchorAlignment::None) ConversationRevealModule::Reposition(offset);
}

// Returns the size that the panel's layout needs for its present contents.
Vector2 ConversationPopupDarkModule::CalculateSizeWithCurrentAnchors() {
  LayOutAll(m_LayoutRoot->rect);
  return m_LayoutRoot->rect.Size();
}

}  // namespace UI::Popups
