#pragma once

void OfferTitleView();
