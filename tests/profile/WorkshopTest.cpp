// Choosing and saving the look of a car. FavouriteLooksTest.cpp covers the looks that the player has saved as favourites.
#include "tests/profile/Workshop.h"
#include "ui/garage/CarUpgradeButton.h"
#include "ui/garage/GarageCarViewCarInfo.h"

using namespace engine;

// ---- groups of parts

TEST_F(Workshop, EachTypeOfPartHasItsOwnGroups) {
  // Collects the names of the groups that the bar shows now. Buttons without data stand for no
  // group and are skipped.
  const auto groups = [&] {
    std::set<std::string> names;
    for (auto& button : view->object->All<SubCategoryButton>(Scope::Descendants))
      if (button->Data()) names.insert(button->Data<Shared<SubCategoryData>>()->Copy->copy());
    return names;
  };
  OpenParts(Type::Paint);
  EXPECT_THAT(groups(), testing::Contains("Fluro")) << "a group that only paints have";
  // Closes the groups of the paints, so that the node of the rims can be pressed.
  Press("ButtonBack");
  OpenParts(Type::Rim);
  // "Custom" proves that the groups of the rims have appeared. In an empty bar, the absence of
  // "Fluro" would mean nothing.
  EXPECT_THAT(groups(), testing::AllOf(testing::Contains("Custom"), testing::Not(testing::Contains("Fluro"))));
}

TEST_F(Workshop, AGroupContainsOnlySomeParts) {
  OpenPaints();
  const size_t allPaints = Bar().FilteredParts().size();
  // Only the list of parts closes. The groups remain in the bar, so the next one can be opened
  // without pressing the node again.
  Press("ButtonBack");
  OpenGroup(someParts);
  EXPECT_GT(Bar().FilteredParts().size(), 1u);
  EXPECT_LT(Bar().FilteredParts().size(), allPaints);
}

TEST_F(Workshop, AGroupCanBeOpenedAgain) {
  OpenParts(Type::Paint);
  // No group is open yet, so the heading may be inactive and has to be searched for with
  // Inactive::Include.
  const Ref<TextLabel> heading =
      view->object->FindDescendant("TxtSubheading")->Get<TextLabel>(Scope::Descendants, Inactive::Include);
  // The second round fails if closing the group leaves something behind, such as a heading that
  // stays transparent.
  for (const char* time : {"first", "second"}) {
    SCOPED_TRACE(time);
    OpenGroup(someParts);
    world::Play(1);
    EXPECT_TRUE(view->object->Get<PartButton>(Scope::Descendants));
    EXPECT_EQ(heading->Alpha(), 1);

    Press("ButtonBack");
    world::Play(1);
    // This search leaves out inactive objects, so buttons that are merely hidden don't count.
    EXPECT_FALSE(view->object->Get<PartButton>(Scope::Descendants));
    EXPECT_EQ(heading->Alpha(), 0) << "the heading remains although no group is open";
  }
}

// ---- choosing parts

TEST_F(Workshop, NewPartsAreMarkedUntilTheyAreTried) {
  // The parts are marked before the bar opens, so that the group and its parts can both show the
  // mark.
  User().GarageData().SetAllPartForLevelNew(car->DCar(), /*level=*/0);
  OpenParts(Type::Paint);
  const Ref<BaseScrollerItem> group = Bar().TUTORIAL_GetActiveScrollerItem(allParts);
  EXPECT_TRUE(group->object->FindDescendant("NewIndicator")->IsActive());
  OpenGroup(allParts);
  // MarkedParts sees only parts in view, so the list is moved to a known place first.
  ScrollTo(0);
  EXPECT_FALSE(MarkedParts("NewIndicator").empty());
  const Row<DPart> paint = FitOwnedPart();
  world::Play(1);
  EXPECT_THAT(MarkedParts("NewIndicator"), testing::Not(testing::Contains(paint->id)));
}

TEST_F(Workshop, TheFittedPartIsHighlighted) {
  OpenPaints();
  // ElementsAre allows exactly one highlighted part. After the change below, the former paint
  // therefore has to lose its highlight.
  EXPECT_THAT(MarkedParts("Highlight"), testing::ElementsAre(GetFitted(Type::Paint)->id)) << "the fitted paint isn't in view";
  const Row<DPart> paint = FitOwnedPart();
  world::Play(1);
  EXPECT_THAT(MarkedParts("Highlight"), testing::ElementsAre(paint->id));
}

TEST_F(Workshop, APartThatIsNotOwnedIsOnlyPreviewed) {
  OpenPaints();
  // Fits an owned paint first. The end of the preview has to restore this one, not the paint that
  // the car had at the start.
  const Row<DPart> own = FitOwnedPart();
  EXPECT_EQ(GetFitted(Type::Paint), own);
  EXPECT_THAT(MarkedParts("LockIcon"), testing::Not(testing::Contains(own->id)));

  const Row<DPart> locked = PreviewLockedPart();
  EXPECT_EQ(GetFitted(Type::Paint), locked);
  EXPECT_TRUE(car->IsPreviewingPart());
  EXPECT_THAT(MarkedParts("LockIcon"), testing::Contains(locked->id));

  Press("ButtonBack");
  EXPECT_EQ(GetFitted(Type::Paint), own) << "the preview continues after the player has left the list";
}

// A car that stands still is only drawn after changes. The last drawing has to follow the last change.
TEST_F(Workshop, ATriedPartIsDrawnWhileTheCarStandsStill) {
  OpenPaints();
  // A moving car is drawn anyway, which would hide a missing drawing after the change.
  world::Play(3);  // until the car stands still
  bool isDrawn = false;
  // Each change clears the flag and each drawing sets it. The order change, drawing, change
  // therefore ends with false, although the car was drawn once. Both subscriptions have to live
  // until the check.
  const Subscription changed = view->Vehicle()->Visuals()->VisualChangesApplied.Add([&](auto&, auto) { isDrawn = false; });
  const Subscription drawn = garage->CarView()->CustomizeGarageView()->Drawn.Add([&] { isDrawn = true; });
  FitOwnedPart();
  world::Play(1);
  EXPECT_TRUE(isDrawn);
}

// ---- random parts

TEST_F(Workshop, RandomisingTheCarChoosesOwnedParts) {
  const std::string before = CurrentLook();
  Press("ButtonRandomise");
  world::Play(1);
  EXPECT_NE(CurrentLook(), before);
  // Goes through the types by their numbers, from Front to Decal. A type without a fitted part
  // gives null, which is allowed. The id is read only if the check fails, and then the part isn't
  // null.
  for (int type = int(Type::Front); type <= int(Type::Decal); ++type) {
    const Row<DPart> part = GetFitted(Type(type));
    EXPECT_TRUE(!part || car->IsPartOwned(part)) << part->id;
  }
}

TEST_F(Workshop, ResettingTheCarRestoresItsLook) {
  const std::string before = CurrentLook();
  const Ref<SceneObject> reset = view->object->FindDescendant("ButtonReset");
  EXPECT_FALSE(reset->IsActive()) << "there is nothing to reset yet";
  Press("ButtonRandomise");
  world::Play(1);
  EXPECT_TRUE(reset->IsActive());
  Press("ButtonReset");
  world::Play(1);
  // The serialised look covers the whole car, so a single part that wasn't restored would be
  // noticed.
  EXPECT_EQ(CurrentLook(), before);
  EXPECT_FALSE(reset->IsActive());
}

TEST_F(Workshop, RandomisingOneTypeOfPartKeepsTheOthers) {
  OpenPaints();
  const Row<DPart> paint = GetFitted(Type::Paint), rim = GetFitted(Type::Rim);
  // Starts from a paint that the player doesn't own. If the button did nothing, the paint would
  // still differ from the first one, but the check of ownership would fail.
  PreviewLockedPart();
  Press("ButtonRandomisePart");
  EXPECT_NE(GetFitted(Type::Paint), paint);
  EXPECT_TRUE(car->IsPartOwned(GetFitted(Type::Paint)));
  // The bar has to follow the random choice, or it would go on showing the previewed paint as
  // selected.
  EXPECT_EQ(Bar().SelectedPart(), GetFitted(Type::Paint));
  EXPECT_EQ(GetFitted(Type::Rim), rim);
}

// ---- saving the car's look

TEST_F(Workshop, LeavingWithoutAChangeSavesNothing) {
  Leave();
  EXPECT_TRUE(Sent("carCosmetics").IsNone());
  EXPECT_FALSE(SaysSaved());
}

TEST_F(Workshop, LeavingSavesTheLook) {
  OpenPaints();
  const Row<DPart> paint = FitOwnedPart();
  // Leave presses the back button only once, and that leaves the workshop only from the nodes.
  // Open lists have to be closed before.
  ReturnToNodes();
  AnswerWithCurrentParts();
  Leave();
  EXPECT_TRUE(world::Await([&] { return garage->CarInfoView(); }));
  EXPECT_TRUE(SaysSaved());
  // The look is sent as text. Reading it back into a descriptor lets the test compare the paint
  // without relying on the format.
  EXPECT_EQ(KovraEngine::Vehicles::VehicleDescriptor(Sent("carCosmetics")["carDisplay"].AsText()).GetPart(Type::Paint), paint);
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), paint);
  // The saved look now counts as unchanged, so leaving again would have nothing to save.
  EXPECT_FALSE(car->HasCustomiseDataChanged());
}

TEST_F(Workshop, ALookThatCouldNotBeSavedIsKept) {
  OpenPaints();
  const Row<DPart> paint = FitOwnedPart();
  ReturnToNodes();
  // Leaving starts the saving, so the refusal has to be in place before.
  Refuse("carCosmetics", someError);
  UIPopupManager::HandleBackButton();  // the device's back button does the same as the workshop's own one
  // The workshop closes even though the saving fails. The player isn't held there, but gets a
  // message.
  EXPECT_TRUE(world::Await([&] { return !view->object->IsActive(); }));
  EXPECT_TRUE(UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Message));
  EXPECT_TRUE(logged.Has(std::to_string(someError)));

  Reopen();
  EXPECT_EQ(GetFitted(Type::Paint), paint);
  Allow("carCosmetics");
  AnswerWithCurrentParts();
  // Nothing was changed since Reopen. The look is saved only because the car still counts as
  // changed after the refusal.
  Leave();
  EXPECT_EQ(car->CarCustomiseData().GetPart(Type::Paint), paint);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
}

TEST_F(Workshop, AllPicturesOfTheGarageAreThereAfterwards) {
  Leave();
  const Ref<CarUpgradeButton> upgrade = garage->CarInfoView()->object->Get<CarUpgradeButton>(Scope::Descendants);
  // Disabled images aren't drawn, so they may lack a texture.
  for (auto& card : upgrade->object->Child("Cards")->All<RawImage>(Scope::Descendants))
    EXPECT_TRUE(!card->IsEnabled() || card->GetTexture()) << "an image without a texture would be white";
}
