/*
 * Ties the key "LoginEnterView" to its class in the view manager.
 */
#include "screen/view/loginEnterView.h"
#include "screen/view/uiMgr.h"

void OfferViews() { uiMgr().Offer<clsLoginEnterView>("LoginEnterView"); }
