/*
 * Lists the product names for the store in the settings and finds a pack's number from its place
 * there, so changing the order in `productList` renumbers the packs.
 */
#include "shop/products.h"

#include "shell/setting.h"

#include <algorithm>

bool isAmazonStore() { return setting().store == "amazon"; }

std::vector<std::string> productList() {
    std::vector<std::string> ids;
    if (isAmazonStore())
        for (int number = 1001; number <= 1012; number++)
            ids.push_back(setting().amazonAppCode + ".0" + std::to_string(number) + ".tamutest");
    else
        for (int pack = 1; pack <= 6; pack++)
            ids.push_back(setting().productPrefix + "." + std::to_string(pack));
    return ids;
}

int packOf(const std::string& product) {
    // The third name has index 2 and is pack 3.
    auto products = productList();
    auto found = std::ranges::find(products, product);
    return found == products.end() ? 0 : int(found - products.begin()) + 1;
}
