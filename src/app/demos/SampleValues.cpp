#include "app/demos/SampleValues.h"
#include "app/demos/VersusHall.h"
#include "engine/core/Core.h"
#include "engine/core/Split.h"
#include "engine/interface/Controls.h"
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
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/TranslationElement.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/results/RewardCards.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor;

// ---- texts

// Finds a text by its sheet and id, as in "MessagePopup.Setup_TooMuchDamage". Texts of the sheet Copy need only their id. Returns
// null if there is none.
static const DCopy* FindCopy(const std::string& name) {
  const size_t dot = name.find('.');
  if (dot == name.npos) return Data_UI::Copy().Item(name).Get();
  const std::string sheet = name.substr(0, dot), id = name.substr(dot + 1);
  // The sheets whose texts samples use so far.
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
static std::string Translate(const TemplateNode& node, const std::string& reference) {
  const std::vector<std::string> nameAndValues = Split(reference, '|');
  const std::string& name = nameAndValues[0];
  const size_t hash = name.find('#');
  const DCopy* copy = FindCopy(name.substr(0, hash));
  if (!copy) Fail(node, "unknown text: " + name);

  std::string text = copy->copy();
  if (hash != name.npos) {
    const int part = std::stoi(name.substr(hash + 1));
    const bool isCommaList = text.find('|') == text.npos;
    text = isCommaList ? copy->Item(part) : copy->GetCopySplit(part);
  }
  const std::vector<std::string> values(nameAndValues.begin() + 1, nameAndValues.end());
  return values.empty() ? text : DCopy::GetListVars(text, values);
}

// Returns a node's text with its translations: "$Id" stands for a whole text, "{$Id}" for a part of one; "$9.99" is a price.
static std::string TextOf(const TemplateNode& node) {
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

// ---- pictures

// Returns a car from its description: "car:gtx;Paint=paint_gloss_redatomic", or only "gtx".
static VehicleDescriptor CarOf(const std::string& name) { return VehicleDescriptor("Car=" + name.substr(name.find(':') + 1)); }

// Returns a texture by its path, a car's garage picture ("car:gtx") or its card ("card:gtx").
static Ref<Texture> TextureOf(const std::string& name) {
  if (name.find(':') == name.npos) return Resources::Load<Texture>(name);
  const VehicleDescriptor descriptor = CarOf(name);
  return name.starts_with("card") ? UI::RewardCardTextures::Load(descriptor.CarData())
                                  : CarThumbs::GetSpecialCarThumb(descriptor.CarData(), &descriptor);
}

// ---- numbers

// Shows "49/140" as progress; returns false for other texts.
static bool ShowProgress(ProgressBar& bar, const std::string& text) {
  const size_t slash = text.find('/');
  if (slash == text.npos || text.find_first_not_of("0123456789/") != text.npos) return false;
  bar.Setup(std::stof(text.substr(slash + 1)));
  bar.SetProgress(std::stof(text));
  return true;
}

// Shows a number from 0 to 1 in a bar or as the filled part of a picture. Returns false if the object has neither.
static bool ShowFraction(SceneObject& object, float fraction) {
  if (auto bar = object.Get<ProgressBar>()) {
    bar->Setup(1);
    bar->SetProgress(fraction);
  } else if (auto fillBar = object.Get<FillBar>()) fillBar->SetValue(fraction);
  else if (auto image = object.Get<Image>()) image->SetFillAmount(fraction);
  else return false;
  return true;
}

// ---- all values

void Fail(const TemplateNode& node, const std::string& message) { throw std::invalid_argument(node.Location() + ": " + message); }

void ShowValue(SceneObject& object, const TemplateNode& value) {
  const std::string text = value.FieldText();
  if (value.kind == TemplateNode::Number && ShowFraction(object, std::stof(text))) return;

  // "rivals:gtx,civic" is the hall of a versus race with these cars, the player's first.
  constexpr std::string_view rivals = "rivals:";
  if (text.starts_with(rivals)) return ShowVersusHall(object, Split(text.substr(rivals.size()), ','));

  if (auto card = object.Get<UI::RewardCardView2D>()) return card->Bind(CarOf(text).CarData());
  if (auto label = object.Get<TextLabel>()) {
    if (auto translation = object.Get<TranslationElement>()) translation->Destroy();  // it would restore the template's text
    return label->SetText(TextOf(value));
  }
  if (auto bar = object.Get<ProgressBar>()) {
    if (!ShowProgress(*bar, text)) bar->SetLabel(TextOf(value));
    return;
  }
  if (auto picture = object.Get<RawImage>()) return picture->SetTexture(TextureOf(text));
  if (auto image = object.Get<Image>()) return image->SetSprite(text);
  Fail(value, object.name + " has no component that can show this value");
}
