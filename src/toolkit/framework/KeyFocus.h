#pragma once
#include <map>
#include <optional>
#include "engine/input/Input.h"
#include "engine/interface/Controls.h"

class UIScreenBase;

// The finger of whoever plays with keys. Arrows lead a frame from one thing that can be pressed to the next, and lists scroll
// along; sliders, tabs and pages turn left and right. Return is a touch on what the frame is around; without one, on the one yellow
// button in reach, or else on what takes a touch anywhere, as conversations do to go on.
class KeyFocus : public engine::RectPart {
 public:
  engine::Ref<engine::SceneObject> Chosen() const { return chosen; }  // none: there is no frame
  void EachFrame() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct Place {             // where the player is
    engine::Identity popup;  // nobody: none is open
    std::string screen;
    bool operator==(const Place&) const = default;
  };
  static Place CurrentPlace();
  bool IsShown() const;
  bool IsInSight() const;
  void PressWithReturn();
  void KeepChosen();
  engine::Ref<engine::SceneObject> OpenedBefore() const;
  void Move(engine::Vector2 way);
  void FollowList();
  void GoTo(engine::Ref<engine::SceneObject> next);
  void Choose(engine::Ref<engine::SceneObject> thing, bool byPlayer);
  void LetGo();
  void ScrollAlong();

  engine::Ref<engine::RectTransform> frame;
  engine::Ref<engine::SceneObject> chosen;
  bool isPlayersChoice = false;  // else a yellow button that comes later gets the frame
  bool isUsed = false;           // a key came after the last touch
  bool isFingerDown = false;
  engine::Key arrow = engine::Key::None;  // that was pressed last; held, it goes on
  bool scrolls = false;                   // until the chosen one is seen whole
  engine::Vector2 onward{0};              // its list was scrolled that way in the last frame
  Place place;
  std::optional<engine::Vector2> last;                    // pixel of the last choice in this place
  std::vector<std::pair<Place, engine::Vector2>> lastIn;  // and on each page of this screen, and in each popup over it
  struct {
    engine::Ref<engine::ScrollView> list;  // none: nothing of a list
    engine::Vector2 pixel{0};
  } opened;                                  // what Return pressed there last: who comes back from a car goes on with the next one
  engine::Vector2 screenSize{0};             // for which these pixels are meant
  engine::Ref<engine::SceneObject> pressed;  // with Return, last
  engine::Ref<UIScreenBase> lastScreen;
  double repeatsAt = 0, looksAt = 0, lostAt = 0, scrollsUntil = 0, drivenUntil = -1, pressedAt = -1;  // s of real time
};
