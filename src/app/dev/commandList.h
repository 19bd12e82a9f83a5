#pragma once

// The window of the developer's commands, from setting/base_gm_cfg.
void OfferGmView();
