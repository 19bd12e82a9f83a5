/*
 * Collects the buttons that features offer to the city's screen and decorates them. Offers are
 * stored in the client's Entrances module, so AddCityServices() must have run before the first
 * OfferEntrance().
 */
#include "feature/entrances.h"

#include "feature/cityService.h"
#include "screen/widget/compBaseUI.h"
#include "world/overhead/widgets.h"

void AddCityServices(Client& client) {
  client.Add<CityService>();
  client.Add<Entrances>();
}

void OfferEntrance(Name button, std::vector<Name> news, Closure<bool()> runs,
                   Closure<void(clsCompBaseUI& city, bool isShown)> adorn,
                   std::source_location where) {
  news.insert(news.end(), {"ChangeDayNum"_n, "UPDATE_FUNCOPEN"_n, "c_activity_control_list"_n});
  Client::Current().Get<Entrances>().all.push_back(
      {button, std::move(news), std::move(runs), std::move(adorn), where});
}

void AdornEntrance(const clsCompBaseUI& city, Name node, int flash, Name caption) {
  Node& place = city.Comp(node);
  // Clearing comes first, so flash 0 without a caption just removes the decoration.
  place.RemoveAllChild();
  if (flash) overhead::AddLoopingFlash(&place, flash);
  if (!caption.Empty()) overhead::AddSprite(&place, caption, {0, 28});
}
