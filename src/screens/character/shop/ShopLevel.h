#pragma once

class ShopLevelDescriptor;

// How far the player has brought a shop of the town.
struct ShopLevel {
    static ShopLevel Of(int shopId);  // a shop with levels that the account doesn't know yet starts at 1

    int level = 0;                             // 0: the shop has no levels
    int levelCount = 0;                        // in the tables
    const ShopLevelDescriptor* row = nullptr;  // none: the tables lack this level
};
