#include "engine/core/Text.h"
#include "tests/server/ServerTest.h"

namespace {

// Special offers: several goods for one payment of real money, which each player can buy once, and only for a few days.
// assets/server/offers.json lists them.
struct OffersTest : PlayerTest {
  // Returns the offer of this name, as the answer describes it; none if the player can't buy it.
  static Value OfferIn(const Value& answer, std::string_view name) {
    for (auto& offer : answer["offersAvailable"].AsList())
      if (offer["offerName"].AsText() == name) return offer;
    return nullptr;
  }
  Value Offer(std::string_view name) { return OfferIn(device.Call("sessionWhoAmI"), name); }
  // Waits until an offer runs that recurs every four weeks, and returns it.
  Value AwaitOffer(std::string_view name) {
    for (int days = 0; days < 28 && Offer(name).IsNone(); ++days) server.PassTime(day);
    return Offer(name);
  }
  // Asks the server to start an offer, as the game does when the player first sees the starter pack.
  Value Trigger(const char* name) { return OfferIn(device.Call("profileSpecialOffers", Value::Map{{"trigger", name}}), name); }

  Value Buy(const Value& offer, const std::string& payment) {
    return device.Buy(engine::ToLower(offer["sku"].AsText()), payment);  // the game sends the names of products in lower case
  }
};

TEST_F(OffersTest, GiveTheirRewardsAndDisappear) {
  const Value offer = Trigger("promoOffer1");
  const Value answer = Buy(offer, "a");
  EXPECT_EQ(answer["items"]["c_Cash"], offer["rewards"]["items"]["c_Cash"]);
  EXPECT_EQ(answer["pendingCases"].Count(), 1u);
  EXPECT_TRUE(OfferIn(answer, "promoOffer1").IsNone());
}

TEST_F(OffersTest, CanContainACaseTwice) {
  const Value answer = Buy(Offer("versusPromotion01"), "a");  // one epic and two rare cases
  EXPECT_EQ(answer["pendingCases"].Count(), 3u);
}

TEST_F(OffersTest, EndAfterADay) {
  const Value offer = Trigger("promoOffer1");
  EXPECT_EQ(offer["offerEnd"].AsLong() - offer["offerStart"].AsLong(), day);
  server.PassTime(day + 1);
  EXPECT_TRUE(Trigger("promoOffer1").IsNone());
}

TEST_F(OffersTest, OfLeaguesCantBeStartedByTheGame) {
  EXPECT_EQ(Trigger("versusPromotion01")["offerStart"].AsLong(), 0) << "the offer has started";
}

TEST_F(OffersTest, AreSoldOncePerPeriod) {
  for (const char* payment : {"a", "b"}) {
    const Value offer = AwaitOffer("chainDresk");
    ASSERT_TRUE(offer.IsMap()) << payment;
    Buy(offer, payment);
    EXPECT_TRUE(Offer("chainDresk").IsNone());
  }
}

TEST_F(OffersTest, CanContainACar) {
  const Value answer = Buy(AwaitOffer("heroEscort"), "a");
  EXPECT_EQ(answer["carsAdd"]["success"][0]["name"].AsText(), "escort");
  EXPECT_EQ(answer["items"]["u_escort"].AsLong(), 25) << "the store promises 25 upgrade cards, whatever offers.json says";
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"].Count(), 1u);
}

TEST_F(OffersTest, OfACarAreForPlayersWithoutIt) {
  const Value offer = AwaitOffer("heroEscort");
  device.AddCar("escort");
  EXPECT_TRUE(Offer("heroEscort").IsNone());

  // If the player pays just before winning the car, only the rest of the offer is given.
  const Value answer = Buy(offer, "a");
  EXPECT_EQ(answer["items"]["c_Cash"], offer["rewards"]["items"]["c_Cash"]);
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"].Count(), 1u);
}

}  // namespace
