// All widgets of the toolkit on one page, with their behaviour: ./play --demo widgets, or widgets:pressed
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Core.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/interface/Template.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Settings.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/lists/InfiniteScrollers.h"
#include "toolkit/lists/NumberScroller.h"
#include "toolkit/lists/PaginationModule.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/ListSelector.h"
#include "toolkit/widgets/MarqueeText.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/Toggles.h"
#include "ui/results/CurrencyShowerController.h"

using namespace engine;

namespace {

// ---- lists of pictures

// An item of a list. Its data is the name of a picture.
class DemoItem : public BaseScrollerItem {
 public:
  void InitData() override { picture->SetSprite(Data<std::string>()); }
  void UnloadData() override { picture->SetSprite(""); }
  bool OnSelected(bool selected) override {
    frame->object->SetActive(selected);
    return true;
  }
  void Declare(Declaration& d) override {
    BaseScrollerItem::Declare(d);
    FIELD(picture);
    FIELD(frame);
  }

 private:
  Ref<Image> picture;
  Ref<Image> frame;
};
REGISTER(DemoItem);

// Templates that use this class are defined here, since only this demo knows it.
constexpr const char* itemTemplate = R"({
  "Button": {},
  "Image": { "sprite": "shape/round12", "color": "#1A212BE6" },
  "DemoItem": { "button": "." },
  "children": {
    "Picture": { "rect": ["fill", 12, 12, 12, 12], "Image": { "touchTarget": false } },
    "Frame": { "rect": "fill", "Image": { "sprite": "shape/frame12", "color": "accent", "touchTarget": false } }
  }
})";
constexpr const char* barTemplate = R"({
  "rect": "fill",
  "Image": { "color": "#00000000" },
  "Mask": {},
  "ScrollView": { "content": "Content", "horizontal": true, "vertical": false },
  "InfiniteSmoothScroller": { "itemTemplate": "Item" },
  "children": {
    "Content": { "rect": ["left", 0, 0, 100, "100%"], "children": {
      "Item": { "use": "demo/Item", "rect": ["left", 0, 0, 112, "100%"] }
    } }
  }
})";
constexpr const char* carouselTemplate = R"({
  "rect": "fill",
  "Image": { "color": "#00000000" },
  "Mask": {},
  "InfiniteSwipeScroller": { "itemTemplate": "Item", "contents": "Content", "horizontal": true },
  "children": {
    "Middle": { "rect": ["center", 0, 0, 300, "100%"], "children": {
      "Content": { "rect": ["left", 0, 0, 300, "100%"], "children": {
        "Item": { "use": "demo/Item", "rect": ["left", 0, 0, 290, "100%"] }
      } }
    } }
  }
})";

// ---- the page

// Fills the widgets of the template demo/Widgets.
class WidgetsDemo : public Component {
 public:
  void AtFirstFrame() override {
    SetUpControls();
    SetTexts();
    StartCountdowns();
    FillBar();
    FillCarousel();
  }

  // Shows what the player's presses lead to: a rising message, a sum that counts up in a shower of coins, and a tooltip.
  Routine Press() {
    co_await RealSeconds(.5f);  // waits until the page has appeared
    ShowMessage();
    CountUp();
    Input::TouchDown(/*id=*/0, Vector2(Part<Button>("Hold")->rect.Position()));  // held, so that the tooltip stays
  }

 private:
  template <class T> Ref<T> Part(const std::string& name) {
    const Ref<SceneObject> part = object->FindDescendant(name);
    if (!part || !part->Get<T>()) throw std::invalid_argument("the demo has no " + name);
    return part->Get<T>();
  }

  // ---- controls, progress bars and texts

  void SetUpControls() {
    Part<KovraToggleController>("Choices")->Setup(/*onClick=*/{}, /*indexToSelect=*/1);
    Part<ListSelector>("Selector")
        ->SetItems({UICopy::Settings_Misc_On(), UICopy::Settings_Misc_Off(), UICopy::General_Versus()}, /*itemChanged=*/{},
            /*initialIndex=*/2);
    Part<NumberScroller>("Numbers")->SetSelectedValue(7);
    Part<TextScroller>("Words")->SetTextItems({"Drift", "Boost", "Brake", "Jump"});
    Part<Button>("Locked")->onClick.Add<&WidgetsDemo::ShowMessage>(this);
    Part<Button>("Count")->onClick.Add<&WidgetsDemo::CountUp>(this);

    const Ref<ProgressBar> cards = Part<ProgressBar>("Cards");
    cards->Setup(/*maxValue=*/50);
    cards->SetProgress(12);
    cards->AnimateToValue(38);
    const Ref<ProgressBar> fullBar = Part<ProgressBar>("Full");
    fullBar->Setup(/*maxValue=*/10, /*minValue=*/0, /*labelIsInt=*/true, " km");
    fullBar->SetProgress(10);
  }

  void SetTexts() {
    Part<MarqueeText>("LongName")->SetText("Marlow 70 Grand Touring Special Edition");
    Part<DynamicTextHandler>("Name")->SetText("Сергей_77");  // its alphabet needs another font
    Part<DynamicHeadlineGroup>("Headlines")->Animate({.delay = .3f});
  }

  // Starts two countdowns, since minutes and days are shown in different formats.
  void StartCountdowns() {
    UnbiasedTime::HasSyncedServerTime = true;  // otherwise, countdowns would wait for the server's time
    StartCountdown("Soon", 95);
    StartCountdown("Later", 26 * 3600 + 3 * 60 + 4);
  }
  void StartCountdown(const std::string& label, int seconds) {
    CountdownTimersManager::SetTimer(
        timers.emplace_back(), UnbiasedTime::Now() + seconds * Clock::TicksPerSecond, {.label = Part<TextLabel>(label)});
  }

  // ---- lists

  void FillBar() {
    const std::vector<std::string> pictures{"badge/stock", "badge/performance", "badge/custom", "badge/epic", "badge/legendary",
        "case/stock", "case/performance", "case/custom", "case/epic", "case/legendary", "icon/gold", "icon/cash", "icon/star",
        "icon/cup", "icon/gear"};
    Templates::Make("demo/Bar", object->FindDescendant("BarPlace"));
    const Ref<InfiniteSmoothScroller> bar = Part<InfiniteSmoothScroller>("Bar");
    bar->SetData(pictures);
    bar->SetSelected(2, SelectionCallback::Skip);
  }

  void FillCarousel() {
    std::vector<std::string> cars;
    for (const char* carClass : {"muscle", "import", "classic", "hyper", "muscle"})
      for (const char* color : {"D02030", "2F7BE6"}) cars.push_back(std::string("car/") + carClass + ":" + color);
    Templates::Make("demo/Carousel", object->FindDescendant("CarouselPlace"));
    carousel = Part<InfiniteSwipeScroller>("Carousel");
    dots = Part<PaginationModule>("Dots");
    carousel->onFocusedItemChanged = To<&WidgetsDemo::UpdateDots>(this);
    carousel->SetData(cars);
    dots->SetPageCount(int(cars.size()));
  }
  void UpdateDots() { dots->SetPageIndex(carousel->CurrentScrollIndex()); }

  // ---- reactions to presses

  void ShowMessage() {
    AnimationHelper::AnimateFloatingText(
        "locked", "Reach level 12", Vector2(Part<Button>("Locked")->rect.Position()), &RectOf(*object));
  }
  // Counts a sum up, while coins fly from the pointer to the middle of the screen.
  void CountUp() {
    constexpr int sum = 12500;
    AnimationHelper::AnimateNumber(Part<TextLabel>("Sum"), /*startAmount=*/0, /*newAmount=*/sum, {.scaleUp = true, .duration = 1});
    if (!shower) shower = Templates::Make("widgets/CurrencyShower", object)->Get<CurrencyShowerController>();
    shower->StartShower(
        eCurrencyType::Cash, sum, {.startPosition = Input::MousePosition(), .endPosition = Vector2(0), .withTextAnimation = true});
  }

  std::vector<CountdownTimersManager::Timer> timers;
  Ref<InfiniteSwipeScroller> carousel;
  Ref<PaginationModule> dots;  // show the carousel's position
  Ref<CurrencyShowerController> shower;
};

// ---- the demo

PictureAfter Begin(const std::string& choice) {
  Templates::SetText("demo/Item", itemTemplate);
  Templates::SetText("demo/Bar", barTemplate);
  Templates::SetText("demo/Carousel", carouselTemplate);
  const Ref<WidgetsDemo> page = Templates::Make("demo/Widgets", MakeInterface())->Add<WidgetsDemo>();
  if (choice == "pressed") page->StartRoutine(page->Press());
  return PictureAfter{2};
}

const Demo demo("widgets", "every widget on one page, to press and drag; widgets:pressed shows them pressed", &Begin);

}  // namespace
