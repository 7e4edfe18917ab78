#pragma once

#include "shell/SpinePopupBase.h"

class MonsterPageDescriptor;

// What the book of monsters knows about one of them.
class MonsterPagePopup final : public SpinePopupBase {
public:
    void Setup(const MonsterPageDescriptor& desc);
};

// The icon in the book that opens such a page.
class MonsterPageSlot final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(const MonsterPageDescriptor& desc);

private:
    void ShowInfoPopup();

    const MonsterPageDescriptor* _desc = nullptr;
};
