#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/meta/missions/ConversationLine.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"

namespace UI::Popups {

class ConversationPopup;

// Base of the panels that show a line of a conversation: speaker, text and the button to continue. The popup passes each line to
// ParseData and starts the animations.
class ConversationPopupBaseModule : public UIModule {
 public:
  static constexpr std::string_view ReplacementKey_PlayerName = "{playername}";
  engine::Ref<ConversationPopup> Popup;  // set by the popup that creates the panel

  void ParseData(const ConversationLine& line, const std::vector<std::string>& params);  // shows the line
  // true: a touch anywhere continues, if the panel has a clickThroughButton. false: also disables the panel's buttons; a
  // ConversationRevealModule enables its own again when it appears.
  void SetupClickthroughButton(bool blocksClickthrough);
  void OnPressNext();  // called by the panel's buttons

  // ---- position. Offsets are in units, and are added to the usual place.
  virtual void Reposition(engine::Vector2 offset);         // places the panel at the height that suits the type of the line
  void KeepClearOf(const engine::RectTransform& element);  // moves the panel aside if it covers the element
  void AdaptToScreen(engine::Vector2 offset);              // places the panel again after the screen's size has changed
  // Despite its name, this also moves the panel: it gets the target's position and size, also for further lines and on a screen of
  // another size.
  void ChangePanelSize(engine::Ref<engine::RectTransform> target);

  virtual void AnimateIn() {}
  virtual void AnimateIn_Short() {}  // short animation for the next line in the same panel
  virtual void AnimateOut(engine::Callback<> onAnimatedOut) { onAnimatedOut(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  engine::Ref<engine::RectTransform> repositionPanel;  // the part that moves; null if the panel has a fixed place

 protected:
  virtual void Initialize();  // fills the panel's parts from `line`; called by ParseData
  virtual void SetDescription();
  virtual void SetCharacterInfo();
  virtual void SetCharacterImage();
  virtual void SetBackground();  // sets the background picture of full-screen scenes
  void ShowBackground(const std::string& name);
  std::string GetDescription() const;

  ConversationLine line;
  std::vector<std::string> copyParams;
  Row<DStoryCharacter> character;
  Row<DStoryCharacter> previousCharacter;

  // Set by the template, which may omit any of these parts.
  engine::Ref<engine::RawImage> backgroundImage;
  engine::Ref<engine::RawImage> characterImage;
  engine::Ref<engine::RawImage> badge;
  engine::Ref<engine::TextLabel> characterName;
  engine::Ref<engine::TextLabel> characterRole;
  engine::Ref<engine::TextLabel> titleText;
  engine::Ref<engine::TextLabel> bodyText;
  engine::Ref<engine::SceneObject> clickThroughButton;

 private:
  void SetTitle();
  std::string FillPlaceholders(const std::string& text) const {
    return copyParams.empty() ? text : DCopy::GetListVars(text, copyParams);
  }
  engine::Routine MoveAfterLayout();
  void MoveToFollowedElement();

  engine::Ref<engine::RectTransform> followedElement;       // see ChangePanelSize; null: the line determines the place
  engine::Ref<const engine::RectTransform> avoidedElement;  // see KeepClearOf; null: none
};

}  // namespace UI::Popups
