/*
 * Tells kinds of item apart; ItemType 0 means Unknown.
 */
#pragma once
#include "tools/names/Enum.h"

ENUM(ItemType, uint8_t, Unknown, CommonItem, Gadget)
ENUM(CommonItemType, uint8_t, Scrap, Coin, ScavengeToken, HeroToken)
