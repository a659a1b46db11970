// All widgets of the toolkit on one page, with their behaviour: ./play --demo widgets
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

// A list item that shows a picture by its name.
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

// Templates of lists with these items. They are defined here, since the game doesn't know the item's class.
constexpr const char* itemText = R"({
  "Button": {},
  "Image": { "sprite": "shape/round12", "color": "#1A212BE6" },
  "DemoItem": { "button": "." },
  "children": {
    "Picture": { "rect": ["fill", 12, 12, 12, 12], "Image": { "touchTarget": false } },
    "Frame": { "rect": "fill", "Image": { "sprite": "shape/frame12", "color": "accent", "touchTarget": false } }
  }
})";
constexpr const char* barText = R"({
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
constexpr const char* carouselText = R"({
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

class WidgetsDemo : public Component {
 public:
  // Shows what presses lead to: a rising message, a sum that counts up in a shower of coins, and a tooltip.
  Routine Press() {
    co_await RealSeconds(.5f);
    ShowMessage();
    CountUp();
    Input::TouchDown(0, Vector2(Part<Button>("Hold")->rect.Position()));  // held, so that the tooltip stays
  }
  void AtFirstFrame() override {
    SetUpControls();
    StartCountdowns();
    FillLists();
    Part<Button>("Locked")->onClick.Add<&WidgetsDemo::ShowMessage>(this);
    Part<Button>("Count")->onClick.Add<&WidgetsDemo::CountUp>(this);
  }

 private:
  template <class T> Ref<T> Part(const std::string& name) {
    const Ref<SceneObject> part = object->FindDescendant(name);
    if (!part || !part->Get<T>()) throw std::invalid_argument("the demo has no " + name);
    return part->Get<T>();
  }

  void SetUpControls() {
    Part<KovraToggleController>("Choices")->Setup(/*onClick=*/{}, /*indexToSelect=*/1);
    Part<ProgressBar>("Cards")->Setup(50);
    Part<ProgressBar>("Cards")->SetProgress(12);
    Part<ProgressBar>("Cards")->AnimateToValue(38);
    Part<ProgressBar>("Full")->Setup(10, /*minValue=*/0, /*labelIsInt=*/true, " km");
    Part<ProgressBar>("Full")->SetProgress(10);
    Part<ListSelector>("Selector")
        ->SetItems({UICopy::Settings_Misc_On(), UICopy::Settings_Misc_Off(), UICopy::General_Versus()}, /*itemChanged=*/{},
            /*initialIndex=*/2);
    Part<NumberScroller>("Numbers")->SetSelectedValue(7);
    Part<TextScroller>("Words")->SetTextItems({"Drift", "Boost", "Brake", "Jump"});
    Part<MarqueeText>("LongName")->SetText("Marlow 70 Grand Touring Special Edition");
    Part<DynamicTextHandler>("Name")->SetText("Сергей_77");  // its alphabet needs another font
    Part<DynamicHeadlineGroup>("Headlines")->Animate({.delay = .3f});
  }

  void StartCountdowns() {
    UnbiasedTime::HasSyncedServerTime = true;  // otherwise, countdowns would wait for the server's time
    // Two countdowns, since minutes and days are shown in different formats.
    StartCountdown("Soon", 95);
    StartCountdown("Later", 26 * 3600 + 3 * 60 + 4);
  }
  void StartCountdown(const std::string& label, int seconds) {
    CountdownTimersManager::SetTimer(
        timers.emplace_back(), UnbiasedTime::Now() + seconds * Clock::TicksPerSecond, {.label = Part<TextLabel>(label)});
  }

  void FillLists() {
    for (auto [path, text] : {std::pair("demo/Item", itemText), {"demo/Bar", barText}, {"demo/Carousel", carouselText}})
      Templates::SetText(path, text);
    Templates::Make("demo/Bar", object->FindDescendant("BarPlace"));
    Templates::Make("demo/Carousel", object->FindDescendant("CarouselPlace"));
    Part<InfiniteSmoothScroller>("Bar")->SetData(std::vector<std::string>{"badge/stock", "badge/performance", "badge/custom",
        "badge/epic", "badge/legendary", "case/stock", "case/performance", "case/custom", "case/epic", "case/legendary",
        "icon/gold", "icon/cash", "icon/star", "icon/cup", "icon/gear"});
    Part<InfiniteSmoothScroller>("Bar")->SetSelected(2, SelectionCallback::Skip);
    carousel = Part<InfiniteSwipeScroller>("Carousel");
    dots = Part<PaginationModule>("Dots");
    std::vector<std::string> cars;
    for (const char* carClass : {"muscle", "import", "classic", "hyper", "muscle"})
      for (const char* color : {"D02030", "2F7BE6"}) cars.push_back(std::string("car/") + carClass + ":" + color);
    carousel->onFocusedItemChanged = To<&WidgetsDemo::AtPage>(this);
    carousel->SetData(cars);
    dots->SetPageCount(int(cars.size()));
  }
  void AtPage() { dots->SetPageIndex(carousel->CurrentScrollIndex()); }

  void ShowMessage() {
    AnimationHelper::AnimateFloatingText(
        "locked", "Reach level 12", Vector2(Part<Button>("Locked")->rect.Position()), &RectOf(*object));
  }
  // Counts a sum up, while coins fly from the pointer to the middle of the screen.
  void CountUp() {
    AnimationHelper::AnimateNumber(
        Part<TextLabel>("Sum"), /*startAmount=*/0, /*newAmount=*/12500, {.scaleUp = true, .duration = 1});
    if (!shower) shower = Templates::Make("widgets/CurrencyShower", object)->Get<CurrencyShowerController>();
    shower->StartShower(eCurrencyType::Cash, 12500,
        {.startPosition = Input::MousePosition(), .endPosition = Vector2(0), .withTextAnimation = true});
  }

  Ref<InfiniteSwipeScroller> carousel;
  Ref<PaginationModule> dots;
  Ref<CurrencyShowerController> shower;
  std::vector<CountdownTimersManager::Timer> timers;
};

PictureAfter Begin(const std::string& choice) {
  Ref<WidgetsDemo> page = Templates::Make("demo/Widgets", MakeInterface())->Add<WidgetsDemo>();
  if (choice == "pressed") page->StartRoutine(page->Press());
  return PictureAfter{2};
}

const Demo demo("widgets", "every widget on one page, to press and drag; widgets:pressed shows them pressed", &Begin);

}  // namespace
