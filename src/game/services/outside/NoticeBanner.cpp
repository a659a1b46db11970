/*
 * Keeps scheduled notices in memory and shows those that are due as banners, one at a time.
 * Schedule files a notice under a number, a check in every frame picks one that is due, and the
 * banner made for it slides in and destroys itself, which lets the next one come. Notices still
 * waiting when the game ends are lost.
 */
#include <algorithm>
#include <map>
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Template.h"
#include "game/services/outside/NoticeCentre.h"
#include "game/services/outside/ServiceKeys.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// A banner that slides in from the top, above the whole interface, and closes after a while.
class NoticeBanner : public Component {
 public:
  static constexpr float displayTime = 6;  // s

  void Show(const NoticeCentre::Notice& notice) {
    title->SetText(notice.title);
    message->SetText(notice.message);
    const Vector2 place = panel->AnchoredPosition();
    // Starts one and a half heights above its resting place: 150 units for a panel 100 high. Both
    // tweens are unscaled, so they run even while game time stands still.
    panel->SetAnchoredPosition(place + Vector2(0, panel->Height() * 1.5f));
    Tween::AnchorMove(panel, place, .4f)->SetUnscaled();
    // Counts from the start of the slide, so the banner rests in place for about 5.6 s.
    Tween::Delay(displayTime, To<&NoticeBanner::Close>(this))->SetUnscaled()->SetTarget(this);
  }
  void Close() { object->Destroy(); }

  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(panel);
    FIELD(title);
    FIELD(message);
    CALL(Close);
  }

 private:
  Ref<RectTransform> panel;
  Ref<TextLabel> title, message;
};
REGISTER(NoticeBanner);

class WindowNotices : public NoticeCentre {
 public:
  bool IsAllowed() const override { return !ServiceFails("notices"); }
  int Schedule(const Notice& notice, double delay) override {
    // Numbers start at 1 and aren't used again, so a late Cancel can't hit a newer notice. A delay
    // of 0 is due at the next check.
    waiting[++last] = {notice, Clock::UtcTicks() + int64_t(delay * double(Clock::TicksPerSecond))};
    return last;
  }
  void Cancel(int number) override { waiting.erase(number); }
  void CancelAll() override { waiting.clear(); }

  void ShowDue() {
    if (banner || !UIScreenManager::IsInstantiated()) return;  // one at a time
    // Searches by number, not by time: if notices 1 and 2 both came due behind a banner, 1 goes
    // first even if 2 was due earlier.
    const auto due = std::ranges::find_if(waiting, [now = Clock::UtcTicks()](auto& one) { return one.second.time <= now; });
    if (due == waiting.end()) return;
    banner = Templates::Make("widgets/NoticeBanner", UIScreenManager::Instance()->Canvas()->object)->Get<NoticeBanner>();
    banner->Show(due->second.notice);
    // Comes last, because Show still reads the notice from this entry.
    waiting.erase(due);
  }

 private:
  struct Waiting {
    Notice notice;
    int64_t time;  // ticks
  };
  std::map<int, Waiting> waiting;  // by number
  int last = 0;
  Ref<NoticeBanner> banner;
};

}  // namespace

// The same object as in centre, with its own type, since ShowDue isn't part of NoticeCentre. Null
// until Instance first makes it.
static Static<std::shared_ptr<WindowNotices>> own;
static Static<std::shared_ptr<NoticeCentre>> centre;
static const EveryFrame show([] {
  if (own) own->ShowDue();
});

NoticeCentre& NoticeCentre::Instance() {
  if (!centre) centre = own = std::make_shared<WindowNotices>();
  return *centre;
}
void NoticeCentre::Use(std::shared_ptr<NoticeCentre> other) { centre = std::move(other); }
