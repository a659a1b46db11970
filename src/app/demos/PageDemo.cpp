// Any template with sample data, in any state and language: ./play --demo page:popups/LeaderboardPopup:previous:de
// assets/samples/README.md describes the sample files.
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "app/demos/VersusHall.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Assets.h"
#include "engine/core/Core.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Controls.h"
#include "engine/interface/CrowdedTexts.h"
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

[[noreturn]] void Fail(const TemplateNode& node, const std::string& message) {
  throw std::invalid_argument(node.Location() + ": " + message);
}

// Finds a text by its sheet and id, as in "MessagePopup.Setup_TooMuchDamage". Texts of the sheet Copy need only their id.
const DCopy* FindCopy(const std::string& name) {
  const size_t dot = name.find('.');
  if (dot == name.npos) return Data_UI::Copy().Item(name).Get();
  const std::string sheet = name.substr(0, dot), id = name.substr(dot + 1);
  // The sheets whose texts are used by samples. Add further sheets here.
  if (sheet == "MessagePopup") return Data_UI::MessagePopup().Item(id).Get();
  if (sheet == "PartTypes") return Data_Cars::PartTypes().Item(id).Get();
  if (sheet == "OfferPacks") return Data_Common::OfferPacks().Item(id).Get();
  if (sheet == "GoldPacks") return Data_Common::GoldPacks().Item(id).Get();
  if (sheet == "CashPacks") return Data_Common::CashPacks().Item(id).Get();
  if (sheet == "Generic") return Data_Common::Generic().Item(id).Get();
  if (sheet == "CaseNames") return Data_Common::CaseNames().Item(id).Get();
  return nullptr;
}

// Returns a text in the player's language. Examples of references:
//   General_Race|66                       the text General_Race with the value 66 inserted
//   MessagePopup.Race_CaseSlotsFull#1     the second part of this text; parts are separated by "|", or otherwise by commas
std::string Translate(const TemplateNode& node, const std::string& reference) {
  std::vector<std::string> values = Norv::Extensions::Split(reference, '|');
  const size_t hash = values[0].find('#');
  const DCopy* copy = FindCopy(values[0].substr(0, hash));
  if (!copy) Fail(node, "unknown text: " + values[0]);
  std::string text = copy->copy();
  if (hash != std::string::npos) {
    const int part = std::stoi(values[0].substr(hash + 1));
    const bool isCommaList = text.find('|') == text.npos;
    text = isCommaList ? copy->Item(part) : copy->GetCopySplit(part);
  }
  return values.size() == 1 ? text : DCopy::GetListVars(text, {values.begin() + 1, values.end()});
}

// Returns a node's text with its translations: "$Id" stands for a whole text, "{$Id}" for a part of one; "$9.99" is a price.
std::string TextOf(const TemplateNode& node) {
  std::string text = node.FieldText();
  if (text.size() > 1 && text[0] == '$' && std::isalpha((unsigned char)text[1])) return Translate(node, text.substr(1));
  size_t start = text.find("{$");
  while (start != text.npos) {
    const size_t end = text.find('}', start);
    text.replace(start, end + 1 - start, Translate(node, text.substr(start + 2, end - start - 2)));
    start = text.find("{$");
  }
  return text;
}

// Returns a car from its description: "car:gtx;Paint=paint_gloss_redatomic", or only "gtx".
VehicleDescriptor CarOf(const std::string& name) { return VehicleDescriptor("Car=" + name.substr(name.find(':') + 1)); }

// Returns a texture by its path, a car's garage picture ("car:gtx") or its card ("card:gtx").
Ref<Texture> TextureOf(const std::string& name) {
  if (name.find(':') == name.npos) return Resources::Load<Texture>(name);
  const VehicleDescriptor descriptor = CarOf(name);
  return name.starts_with("card") ? UI::RewardCardTextures::Load(descriptor.CarData())
                                  : CarThumbs::GetSpecialCarThumb(descriptor.CarData(), &descriptor);
}

// Shows "49/140" as progress; returns false for other texts.
bool ShowProgress(ProgressBar& bar, const std::string& text) {
  const size_t slash = text.find('/');
  if (slash == text.npos || text.find_first_not_of("0123456789/") != text.npos) return false;
  bar.Setup(std::stof(text.substr(slash + 1)));
  bar.SetProgress(std::stof(text));
  return true;
}

// Shows a number from 0 to 1 in a bar or as the filled part of a picture. Returns false if the object has neither.
bool ShowFraction(SceneObject& object, float fraction) {
  if (auto bar = object.Get<ProgressBar>()) {
    bar->Setup(1);
    bar->SetProgress(fraction);
  } else if (auto fillBar = object.Get<FillBar>()) fillBar->SetValue(fraction);
  else if (auto image = object.Get<Image>()) image->SetFillAmount(fraction);
  else return false;
  return true;
}

// Shows a value in the first component of the object that can show it, in the order below. "rivals:gtx,civic" is the hall of a
// versus race with these cars, the player's first.
void ShowValue(SceneObject& object, const TemplateNode& value) {
  constexpr std::string_view rivals = "rivals:";
  if (value.kind == TemplateNode::Number && ShowFraction(object, std::stof(value.FieldText()))) return;
  if (value.text.starts_with(rivals))
    return ShowVersusHall(object, Norv::Extensions::Split(value.FieldText().substr(rivals.size()), ','));
  if (auto card = object.Get<UI::RewardCardView2D>()) return card->Bind(CarOf(value.FieldText()).CarData());
  if (auto label = object.Get<TextLabel>()) {
    if (auto translation = object.Get<TranslationElement>()) translation->Destroy();  // it would restore the template's text
    return label->SetText(TextOf(value));
  }
  if (auto bar = object.Get<ProgressBar>()) {
    if (!ShowProgress(*bar, value.FieldText())) bar->SetLabel(TextOf(value));
    return;
  }
  if (auto picture = object.Get<RawImage>()) return picture->SetTexture(TextureOf(value.FieldText()));
  if (auto image = object.Get<Image>()) return image->SetSprite(value.FieldText());
  Fail(value, object.name + " has no component that can show this value");
}

// Sets a field. Returns false if there is no field of this name. Fails if the field can't have the value.
bool TrySetField(Declaration& declaration, std::string_view name, const TemplateNode& value, SceneObject& owner) {
  const auto field = std::ranges::find(declaration.fields, name, &Declaration::Entry::name);
  if (field == declaration.fields.end()) return false;
  if (value.kind == TemplateNode::Map && field->type->declareRecord) {
    Declaration record;
    field->type->declareRecord(field->field, record);
    for (auto& [fieldName, fieldValue] : value.members)
      if (!TrySetField(record, fieldName, fieldValue, owner))
        Fail(fieldValue, std::string(name) + " has no " + std::string(fieldName));
  } else if (!field->type->read(field->field, value.FieldText(), owner)) Fail(value, std::string(name) + " can't have this value");
  return true;
}
bool TrySetField(Component& component, std::string_view name, const TemplateNode& value) {
  Declaration declaration;
  component.Declare(declaration);
  if (!TrySetField(declaration, name, value, *component.object)) return false;
  component.AtLoaded();
  return true;
}

// Returns the component, or adds it as the page's class would.
Component& GetOrAdd(SceneObject& object, const ComponentRegistration& registration) {
  for (auto& component : object.All<Component>())
    if (typeid(*component) == registration.type) return *component;
  return *registration.add(object);
}

// Sets a field of any component ("interactable": false), or several of one component ("Button": { "interactable": false }).
void SetField(SceneObject& object, std::string_view name, const TemplateNode& value) {
  if (const ComponentRegistration* registration = ComponentRegistration::Find(name)) {
    for (auto& [fieldName, fieldValue] : value.members)
      if (!TrySetField(GetOrAdd(object, *registration), fieldName, fieldValue))
        Fail(fieldValue, std::string(name) + " has no field " + std::string(fieldName));
    return;
  }
  for (auto& component : object.All<Component>())
    if (TrySetField(*component, name, value)) return;
  Fail(value, object.name + " has no field " + std::string(name));
}

void Fill(SceneObject& object, const TemplateNode& table);

// Fills a list with copies of a row: Row1, Row2 … Items that "use" a template become children of the row instead. The row itself
// stays visible only if it has such children.
void FillList(SceneObject& row, const TemplateNode& items) {
  int count = 0;
  bool hasChildren = false;
  for (auto& [unused, item] : items.members) {
    const TemplateNode* templateNode = item.Find("use");
    const Ref<SceneObject> child = templateNode ? Templates::Make(templateNode->FieldText(), &row) : row.Copy(row.Parent());
    ++count;
    child->name = row.name + std::to_string(count);
    child->SetActive(true);
    if (item.kind == TemplateNode::Map) Fill(*child, item);
    else ShowValue(*child, item);
    hasChildren |= templateNode != nullptr;
  }
  row.SetActive(hasChildren);
}

// Fills an element with sample data. key: the name of a child, "Child.field", or ".field" of the object itself
void FillElement(SceneObject& object, std::string_view key, const TemplateNode& value) {
  const size_t dot = key.find('.');
  const std::string name(key.substr(0, dot));
  const Ref<SceneObject> child = name.empty() ? Ref<SceneObject>(&object) : object.FindDescendant(name);
  if (!child) Fail(value, object.name + " has no " + name);
  if (dot != key.npos) return SetField(*child, key.substr(dot + 1), value);
  if (value.kind == TemplateNode::Bool) return child->SetActive(value.text == "true");
  if (value.kind == TemplateNode::List) return FillList(*child, value);
  child->SetActive(true);
  if (value.kind == TemplateNode::Map) Fill(*child, value);
  else ShowValue(*child, value);
}

void Fill(SceneObject& object, const TemplateNode& table) {
  const std::string_view shape = Canvas::shape == eShape::Portrait ? "@portrait" : "@landscape";
  for (auto& [key, value] : table.members) {
    if (key == "like" || key == "use") continue;  // read by FillState and FillList
    const bool dependsOnShape = key == "@portrait" || key == "@landscape";
    if (key == shape) Fill(object, value);
    else if (!dependsOnShape) FillElement(object, key, value);
  }
}

// Skips entries that aren't states, such as "frame".
const TemplateNode* FirstState(const TemplateNode& states) {
  for (auto& [name, node] : states.members)
    if (node.kind == TemplateNode::Map) return &node;
  return nullptr;
}

// Fills in the state with this name; without a name, the first state, if there is one. A state can be based on other states
// ("like").
void FillState(SceneObject& page, const TemplateNode& states, const std::string& name) {
  const TemplateNode* state = name.empty() ? FirstState(states) : states.Find(name);
  if (!state) {
    if (name.empty()) return;
    throw std::invalid_argument(std::string(states.file) + " has no state " + name);
  }
  if (const TemplateNode* base = state->Find("like")) {
    if (base->kind == TemplateNode::Text) FillState(page, states, base->FieldText());
    for (auto& [unused, baseState] : base->members) FillState(page, states, baseState.FieldText());
  }
  Fill(page, *state);
}

// Logs texts that don't fit, and restores the player's language at the end.
struct PageCheck : Component {
  const DCopy::eLanguage playerLanguage = DCopy::Language();  // restored at the end, since the game saves changes of the language
  void AtQuit() override { DCopy::SetLanguage(playerLanguage); }
  Routine Check(Ref<SceneObject> page) {  // once all elements are in place
    co_await RealSeconds(1.5f);
    for (const std::string& fault : FindCrowdedTexts(*page)) LogWarning(fault);
  }
};

const std::string sampleFolder = "samples/", sampleEnding = ".json";
std::string SamplePath(const std::string& path) { return sampleFolder + path + sampleEnding; }
TemplateNode ReadStates(const std::string& path) {
  return AssetPath(SamplePath(path)).empty() ? TemplateNode{} : ReadNode(ReadAsset(SamplePath(path)), SamplePath(path));
}
std::string PageNames() {
  std::string names;
  for (const std::string& file : ListAssets("samples", sampleEnding))
    names += "\n  " + file.substr(sampleFolder.size(), file.size() - sampleFolder.size() - sampleEnding.size());
  return names;
}

// Creates the template that surrounds the page. A sample names it as its "frame", with a state of its own: "demo/Home:garage".
Ref<SceneObject> MakeFrame(const TemplateNode& states) {
  const TemplateNode* frame = states.Find("frame");
  const std::vector<std::string> parts = Norv::Extensions::Split(frame ? frame->FieldText() : "demo/Backdrop", ':');
  const Ref<SceneObject> object = Templates::Make(parts[0], MakeInterface());
  FillState(*object, ReadStates(parts[0]), parts.size() > 1 ? parts[1] : "");
  return object;
}

PictureAfter Begin(const std::string& choice) {
  // PageCheck is created before the language changes, since it restores the player's language at the end.
  const Ref<PageCheck> check = SceneObject::Create("Check")->Add<PageCheck>();
  const std::vector<std::string> parts = Norv::Extensions::Split(choice, ':');
  const std::string& path = parts[0];
  if (!Templates::Exists(path)) throw std::invalid_argument("unknown page \"" + path + "\"; these have samples:" + PageNames());
  std::string state;
  for (size_t i = 1; i < parts.size(); ++i)
    if (!SetLanguage(parts[i])) state = parts[i];

  const TemplateNode states = ReadStates(path);
  const Ref<SceneObject> page = Templates::Make(path, MakeFrame(states)->Child("Page"));
  FillState(*page, states, state);
  for (auto& headline : page->All<DynamicHeadline>(Scope::Descendants)) headline->Animate({.force = true});
  check->StartRoutine(check->Check(page));
  return PictureAfter{2};
}

const Demo demo("page",
    "a template with sample data; page:popups/LeaderboardPopup:previous:de\n"
    "shows its state \"previous\" in German",
    &Begin);

}  // namespace
