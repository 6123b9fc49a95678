#include "designer/script/run/missing_texts.h"

#include "engine/net/loader/ozr_request_loader.h"

bool LacksTexts(const OzrObject* root) {
    const OzrRequestLoader* loader = root ? OzrRequestLoader::Of(ContextOf(*root)) : nullptr;
    return loader && loader->notices.LacksTexts();
}
