#pragma once
#include <map>
#include <optional>
#include "engine/input/Input.h"
#include "engine/interface/Controls.h"

class UIScreenBase;

// Lets the player use the interface by keyboard. Arrow keys move a frame from one control to the next, and lists scroll along; on
// sliders, tabs and pages, left and right change the value. Return touches the framed control; without a frame, the only yellow
// button in reach, or else whatever takes a touch anywhere, as conversations do to go on.
class KeyFocus : public engine::RectPart {
 public:
  engine::Ref<engine::SceneObject> Chosen() const { return chosen; }  // null without a frame
  void EachFrame() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct View {              // what the player currently sees
    engine::Identity popup;  // empty if none is open
    std::string screen;
    bool operator==(const View&) const = default;
  };
  static View CurrentView();
  bool IsShown() const;
  bool IsInSight() const;
  void PressWithReturn();
  void UpdateChoice();
  void EnterView(const View& newView);
  engine::Ref<engine::SceneObject> OpenedBefore() const;
  void Move(engine::Vector2 direction);
  void FollowList();
  void GoTo(engine::Ref<engine::SceneObject> next);
  void Choose(engine::Ref<engine::SceneObject> control, bool byPlayer);
  void ClearChoice();
  void ScrollIntoView();

  engine::Ref<engine::RectTransform> frame;
  engine::Ref<engine::SceneObject> chosen;
  bool isPlayersChoice = false;  // false: a yellow button that appears later takes over the frame
  bool isUsed = false;           // the last input was a key, not a touch
  bool isFingerDown = false;
  engine::Key arrow = engine::Key::None;  // pressed last; repeats while held
  bool isScrolling = false;               // the list still scrolls, until all of the chosen control is visible
  engine::Vector2 scrolledDirection{0};   // its list was scrolled in this direction in the last frame
  View view;
  std::optional<engine::Vector2> lastPixel;                  // of the last choice in this view
  std::vector<std::pair<View, engine::Vector2>> lastPixels;  // the same for each page of this screen, and each popup over it
  struct {
    engine::Ref<engine::ScrollView> list;  // null if it wasn't in a list
    engine::Vector2 pixel{0};
  } opened;                       // list item that Return pressed last: a player who returns from a car's page continues from there
  engine::Vector2 screenSize{0};  // for which these pixels are valid
  engine::Ref<engine::SceneObject> pressedControl;  // by Return, most recently
  engine::Ref<UIScreenBase> lastScreen;
  // Moments in s of real time. nextRepeatTime: of the held arrow key; nextCheckTime: of the choice; lastUsableTime: of the chosen
  // control; scrollEndTime: the list stops scrolling at the latest; lastDrivingTime: keys last drove the car; lastPressTime: of
  // Return.
  double nextRepeatTime = 0, nextCheckTime = 0, lastUsableTime = 0, scrollEndTime = 0, lastDrivingTime = -1, lastPressTime = -1;
};
