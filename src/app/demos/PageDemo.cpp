// Any template with sample data, in any state and language: ./play --demo page:popups/LeaderboardPopup:previous:de
// assets/samples/README.md describes the sample files.
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "app/demos/VersusHallDemo.h"
#include "core/Timers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Core.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Template.h"
#include "engine/interface/TemplateText.h"
#include "engine/storage/Resources.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/cars/PartTypes.h"
#include "game/data/sheets/common/CaseNames.h"
#include "game/data/sheets/common/CashPacks.h"
#include "game/data/sheets/common/Generic.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/OfferPacks.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/TranslationElement.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/results/RewardCards.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor;

namespace {

[[noreturn]] void Fail(const Node& at, const std::string& what) { throw std::invalid_argument(at.Location() + ": " + what); }

// Text ids begin with their sheet, as in "MessagePopup.Setup_TooMuchDamage", except for those of the sheet Copy.
template <auto& sheet> const DCopy* In(std::string_view id) { return sheet().Item(id).Get(); }
constexpr std::pair<std::string_view, const DCopy* (*)(std::string_view id)> sheets[] = {{"Copy", &In<Data_UI::Copy>},
    {"MessagePopup", &In<Data_UI::MessagePopup>}, {"PartTypes", &In<Data_Cars::PartTypes>},
    {"OfferPacks", &In<Data_Common::OfferPacks>}, {"GoldPacks", &In<Data_Common::GoldPacks>},
    {"CashPacks", &In<Data_Common::CashPacks>}, {"Generic", &In<Data_Common::Generic>}, {"CaseNames", &In<Data_Common::CaseNames>}};

const DCopy* FindCopy(const std::string& name) {
  const size_t point = name.find('.');
  const std::string_view sheet = point == name.npos ? "Copy" : std::string_view(name).substr(0, point);
  for (auto& [known, find] : sheets)
    if (known == sheet) return find(std::string_view(name).substr(point + 1));
  return nullptr;
}

// "General_Race|66" is that text in the player's language, with a value inserted. If a text has several parts, "#1" after the id
// selects the second one.
std::string Translated(const Node& node, const std::string& words) {
  std::vector<std::string> values = Norv::Extensions::Split(words, '|');
  const size_t mark = values[0].find('#');
  const DCopy* copy = FindCopy(values[0].substr(0, mark));
  if (!copy) Fail(node, "there is no text " + values[0]);
  std::string text = copy->copy();
  if (mark != std::string::npos) {
    const int part = std::stoi(values[0].substr(mark + 1));
    text = text.find('|') == text.npos ? copy->Item(part) : copy->GetCopySplit(part, false);
  }
  return values.size() == 1 ? text : DCopy::GetListVars(text, {values.begin() + 1, values.end()});
}

// "$Id" stands for a whole text, "{$Id}" for a part of one; "$9.99" is a price.
std::string Words(const Node& node) {
  std::string text = node.FieldText();
  if (text.size() > 1 && text[0] == '$' && std::isalpha((unsigned char)text[1])) return Translated(node, text.substr(1));
  for (size_t from; (from = text.find("{$")) != text.npos;) {
    const size_t end = text.find('}', from);
    text.replace(from, end + 1 - from, Translated(node, text.substr(from + 2, end - from - 2)));
  }
  return text;
}

// "car:gtx" or "car:gtx;Paint=paint_gloss_redatomic"
VehicleDescriptor CarOf(const std::string& name) { return VehicleDescriptor("Car=" + name.substr(name.find(':') + 1)); }

// Returns a texture by its path, a car's garage picture ("car:gtx") or its card ("card:gtx").
Ref<Texture> TextureOf(const std::string& name) {
  if (name.find(':') == name.npos) return Resources::Load<Texture>(name);
  const VehicleDescriptor look = CarOf(name);
  return name.starts_with("card") ? UI::RewardCardTextures::Load(look.CarData())
                                  : CarThumbs::GetSpecialCarThumb(look.CarData(), &look);
}

// Shows "49/140" as progress; returns false for other texts.
bool ShowShare(ProgressBar& bar, const std::string& words) {
  const size_t slash = words.find('/');
  if (slash == words.npos || words.find_first_not_of("0123456789/") != words.npos) return false;
  bar.Setup(std::stof(words.substr(slash + 1)));
  bar.SetProgress(std::stof(words));
  return true;
}

// Shows a value in whichever component of the object can show it. "rivals:gtx,civic" is the hall of a versus race with these cars,
// the player's first.
void Show(SceneObject& object, const Node& value) {
  if (value.kind == Node::Number) {
    if (auto bar = object.Get<ProgressBar>()) {
      bar->Setup(1);
      return bar->SetProgress(std::stof(value.FieldText()));
    }
    if (auto bar = object.Get<FillBar>()) return bar->SetValue(std::stof(value.FieldText()));
    if (auto image = object.Get<Image>()) return image->SetFillAmount(std::stof(value.FieldText()));
  }
  if (value.text.starts_with("rivals:")) return ShowRivals(object, Norv::Extensions::Split(value.FieldText().substr(7), ','));
  if (auto card = object.Get<UI::RewardCardView2D>()) return card->Bind(CarOf(value.FieldText()).CarData());
  if (auto label = object.Get<TextLabel>()) {
    if (auto own = object.Get<TranslationElement>()) own->Destroy();
    return label->SetText(Words(value));
  }
  if (auto bar = object.Get<ProgressBar>()) {
    if (!ShowShare(*bar, value.FieldText())) bar->SetLabel(Words(value));
    return;
  }
  if (auto picture = object.Get<RawImage>()) return picture->SetTexture(TextureOf(value.FieldText()));
  if (auto image = object.Get<Image>()) return image->SetSprite(value.FieldText());
  Fail(value, object.name + " has nothing to show this in");
}

// Returns false if there is no such field.
bool SetField(Declaration& said, std::string_view name, const Node& value, SceneObject& near) {
  const auto field = std::ranges::find(said.fields, name, &Declaration::Entry::name);
  if (field == said.fields.end()) return false;
  if (value.kind == Node::Map && field->type->declareRecord) {
    Declaration record;
    field->type->declareRecord(field->field, record);
    for (auto& [part, its] : value.members)
      if (!SetField(record, part, its, near)) Fail(its, std::string(name) + " has no " + std::string(part));
  } else if (!field->type->read(field->field, value.FieldText(), near)) Fail(value, std::string(name) + " can't be this");
  return true;
}
bool SetField(Component& component, std::string_view name, const Node& value) {
  Declaration said;
  component.Declare(said);
  return SetField(said, name, value, *component.object) && (component.AtLoaded(), true);
}

// Returns the component, or adds it as the page's class would.
Component& Need(SceneObject& object, const ComponentRegistration& kind) {
  for (auto& component : object.All<Component>())
    if (typeid(*component) == kind.type) return *component;
  return *kind.add(object);
}

void SetField(SceneObject& object, std::string_view name, const Node& value) {
  if (const ComponentRegistration* kind = ComponentRegistration::Find(name)) {
    for (auto& [field, its] : value.members)
      if (!SetField(Need(object, *kind), field, its)) Fail(its, std::string(name) + " has no field " + std::string(field));
    return;
  }
  for (auto& component : object.All<Component>())
    if (SetField(*component, name, value)) return;
  Fail(value, object.name + " has no field " + std::string(name));
}

void Fill(SceneObject& object, const Node& table);

// Fills a list with copies of a row: Row1, Row2 … Items that "use" a template become children of the row instead.
void FillList(SceneObject& row, const Node& items) {
  int count = 0;
  bool isPlace = false;
  for (auto& [none, item] : items.members) {
    const Node* use = item.Find("use");
    const Ref<SceneObject> made = use ? Templates::Make(use->FieldText(), &row) : row.Copy(row.Parent());
    made->name = row.name + std::to_string(++count);
    made->SetActive(true);
    if (item.kind == Node::Map) Fill(*made, item);
    else Show(*made, item);
    isPlace |= use != nullptr;
  }
  row.SetActive(isPlace);
}

void Fill(SceneObject& object, const Node& table) {
  for (auto& [key, value] : table.members) {
    if (key == "like" || key == "use") continue;
    if (key == "@portrait" || key == "@landscape") {
      if ((key == "@portrait") == (Canvas::shape == eShape::Portrait)) Fill(object, value);
      continue;
    }
    const size_t dot = key.find('.');
    const std::string name(key.substr(0, dot));
    const Ref<SceneObject> part = name.empty() ? Ref<SceneObject>(&object) : object.Nearest(name);
    if (!part) Fail(value, object.name + " has no " + name);
    if (dot != key.npos) SetField(*part, key.substr(dot + 1), value);
    else if (value.kind == Node::Bool) part->SetActive(value.text == "true");
    else if (value.kind == Node::List) FillList(*part, value);
    else {
      part->SetActive(true);
      if (value.kind == Node::Map) Fill(*part, value);
      else Show(*part, value);
    }
  }
}

// Without a name, fills in the first state. A state can be based on other states ("like").
void FillState(SceneObject& page, const Node& states, const std::string& name) {
  const Node* state = states.Find(name);
  if (name.empty())
    for (auto& [key, node] : states.members)
      if (node.kind == Node::Map) {
        state = &node;
        break;
      }
  if (!state) return name.empty() ? void() : throw std::invalid_argument(std::string(states.file) + " has no state " + name);
  if (const Node* first = state->Find("like")) {
    if (first->kind == Node::Text) FillState(page, states, first->FieldText());
    for (auto& [none, one] : first->members) FillState(page, states, one.FieldText());
  }
  Fill(page, *state);
}

// Logs texts that don't fit, and restores the player's language at the end.
struct PageCheck : Component {
  const DCopy::eLanguage own = DCopy::Language();  // the player's language, which the settings would otherwise lose
  void AtQuit() override { DCopy::SetLanguage(own); }
  Routine Check(Ref<SceneObject> page) {  // once all elements are in place
    co_await RealSeconds(1.5f);
    for (const std::string& fault : FindCrowdedTexts(*page)) LogWarning(fault);
  }
};

std::string SampleOf(const std::string& path) { return "samples/" + path + ".json"; }
Node StatesOf(const std::string& path) {
  return AssetPath(SampleOf(path)).empty() ? Node{} : ReadNode(ReadAsset(SampleOf(path)), SampleOf(path));
}
std::string Pages() {
  std::string pages;
  for (const std::string& file : ListAssets("samples", ".json")) pages += "\n  " + file.substr(8, file.size() - 13);
  return pages;
}

float Begin(const std::string& choice) {
  const Ref<PageCheck> check = SceneObject::Create("Check")->Add<PageCheck>();
  const std::vector<std::string> words = Norv::Extensions::Split(choice, ':');
  const std::string& path = words[0];
  if (!Templates::Exists(path)) throw std::invalid_argument("there is no page \"" + path + "\"; these have samples:" + Pages());
  std::string state;
  for (size_t i = 1; i < words.size(); ++i)
    if (auto language = EnumNames<DCopy::eLanguage>::Find(words[i])) DCopy::SetLanguage(*language);
    else state = words[i];

  Timers::Instance();
  const Ref<SceneObject> canvas = MakeInterface();
  const Node states = StatesOf(path);
  const Node* chosen = states.Find("frame");
  const std::vector<std::string> frame = Norv::Extensions::Split(chosen ? chosen->FieldText() : "demo/Backdrop", ':');
  const Ref<SceneObject> around = Templates::Make(frame[0], canvas);
  FillState(*around, StatesOf(frame[0]), frame.size() > 1 ? frame[1] : "");
  const Ref<SceneObject> page = Templates::Make(path, around->Child("Page"));
  FillState(*page, states, state);
  for (auto& headline : page->All<DynamicHeadline>(Reach::Below)) headline->Animate(0, true);
  check->StartRoutine(check->Check(page));
  return 2;
}

const Demo demo("page",
    "a template with sample data; page:popups/LeaderboardPopup:previous:de\n"
    "shows its state \"previous\" in German",
    &Begin);

}  // namespace
