// The picture workshop: what templates and lists may say, and that only what changed is drawn again.
#include "art/workshop.h"

#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

using namespace art;

namespace {

// Each test fills a small art folder with templates and lists and draws into an out folder beside
// it. Both lie in a folder named after the process, so programs running side by side don't meet.
class WorkshopTest : public testing::Test {
protected:
    void SetUp() override {
        fs::remove_all(folder_);
        // The tests count on the order of the shades: gold.shine is the first of the five and
        // plain gold the third. ink has a single shade.
        write("templates/palette.txt", "ink #491800\ngold #fff3b4 #ffe27a #ffc53a #ee9a2a #a85e17\n");
    }
    void TearDown() override { fs::remove_all(folder_); }

    void write(const std::string& file, const std::string& text) {
        fs::create_directories((art_ / file).parent_path());
        std::ofstream(art_ / file) << text;
    }

    // A template whose drawing consists of the text alone.
    std::string drawn(const std::string& inside, const std::string& values = "") {
        // The holes in the tests can use width, which is 40, and word, which is empty, unless
        // values gives them anew.
        write("templates/page.xml", "<page><params width=\"40\" word=\"\"/>" + inside + "</page>");
        write("pictures/list.txt", "folder image\npage " + values + "\n    page.text\n");
        Workshop workshop(art_, out_);
        std::string text = workshop.source(workshop.pictures().at(0));
        // Takes off the page around the text: 6 characters of <page> in front, and behind it the 7
        // of </page> and a line end. 14 is the sum of all three.
        return text.substr(6, text.size() - 14);
    }

    std::string fileText(const std::string& path) {
        std::ifstream file(out_ / path);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    fs::path folder_ = fs::temp_directory_path() / ("workshop-test-" + std::to_string(getpid()));
    fs::path art_ = folder_ / "art", out_ = folder_ / "out";
};

TEST_F(WorkshopTest, HolesAreFilled) {
    // True is written as 1 and false as nothing, so the second hole of the shine case leaves only
    // the space. pick counts from 1 and takes the last choice when the number is too great: 2
    // gives b, 9 gives c. match takes the word after the first one it finds, here heals, so heart.
    const std::pair<const char*, const char*> cases[] = {
        {"{{width / 3}}", "13.3333"},
        {"{{2 + 3 * 4 - 1}}", "13"},
        {"{{-width}} {{7 % 4}} {{(1 + 2) * 2}}", "-40 3 6"},
        {"{{width > 50 ? 'wide' : width > 30 ? 'middle' : 'narrow'}}", "middle"},
        {"{{word ? 'a word' : 'no word'}}", "no word"},
        {"{{not word and width == 40}}", "1"},
        {"{{'a' + 1}}", "a1"},
        {"{{gold.shine}} {{'#000000'.shine == '#000000'}}", "#fff3b4 "},
        {"{{pick(2, 'a', 'b', 'c')}}{{pick(9, 'a', 'b', 'c')}}", "bc"},
        {"{{match('heals all', 'hits', 'sword', 'heals', 'heart', 'star')}}", "heart"},
        {"<let half=\"{{width / 2}}\"/>{{half}}", "20"},
    };
    for (const auto& [inside, expected] : cases)
        EXPECT_EQ(drawn(inside), expected) << inside;
}

TEST_F(WorkshopTest, FaultsAreTold) {
    for (const char* inside :
         {"{{widht}}", "{{width +}}", "{{'a' * 2}}", "{{width", "{{gold.dark}}", "<piece is=\"none\"/>"})
        EXPECT_THROW(drawn(inside), std::runtime_error) << inside;
    // A list may set only what the template's params name, so a misspelt name is a fault and not
    // silently without effect.
    EXPECT_THROW(drawn("", "widht=50"), std::runtime_error) << "in a list";
}

TEST_F(WorkshopTest, ElementsRepeatAndVanish) {
    // Both ends of the range count, so 1..3 gives three elements.
    EXPECT_EQ(drawn("<i each=\"n in 1..3\" a=\"{{n * 2}}\"/>"),
              "<i a=\"2\"></i><i a=\"4\"></i><i a=\"6\"></i>");
    EXPECT_EQ(drawn("<i if=\"word\"/><b if=\"not word\"/>"), "<b></b>");
}

TEST_F(WorkshopTest, PiecesKeepTheirIdsApart) {
    // One id and two ways of pointing to it. All three must get the same prefix, or a piece would
    // point into another one.
    write("templates/dot.svg",
          "<svg><params colour=\"gold\"/><g id=\"a\" fill=\"{{colour}}\"/><u href=\"#a\" "
          "mask=\"url(#a)\"/><content/></svg>");
    // The pieces are numbered in turn, p1 and p2. x=5 wraps the first in a moved group, while the
    // second has no place and gets no group. The width between the tags is the page's 40, since
    // dot has no such parameter.
    EXPECT_EQ(drawn("<piece is=\"dot\" x=\"5\" colour=\"ink\">{{width}}</piece><piece is=\"dot\"/>"),
              "<g transform=\"translate(5 0)\"><g id=\"p1-a\" fill=\"#491800\"></g>"
              "<u href=\"#p1-a\" mask=\"url(#p1-a)\"></u>40</g>"
              "<g id=\"p2-a\" fill=\"#ffc53a\"></g><u href=\"#p2-a\" mask=\"url(#p2-a)\"></u>");
}

TEST(PictureNames, Expand) {
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"buy", {"buy"}},
        {"now[1..3]", {"now1", "now2", "now3"}},
        {"[08..10]", {"08", "09", "10"}},
        {"fire[|1..2]", {"fire", "fire1", "fire2"}},
        {"[a|b]_[1..2]", {"a_1", "a_2", "b_1", "b_2"}},
    };
    // With two brackets the first changes slowest: a_1, a_2, then b_1. An empty choice gives the
    // bare name.
    for (const auto& [pattern, expected] : cases) {
        std::vector<std::string> names;
        for (const Choice& choice : expandName(pattern))
            names.push_back(choice.name);
        EXPECT_EQ(names, expected) << pattern;
    }
    // The name keeps the leading zero, run08, but the value for the template is the plain number
    // 8.
    EXPECT_EQ(expandName("run[08..09]")[0].values.at("n"), "8");
    // The empty choice counts as 0, so a template can reckon with it.
    EXPECT_EQ(expandName("fire[|1]")[0].values.at("n"), "0");
}

TEST_F(WorkshopTest, RowsOfATableBecomePictures) {
    // Lies beside the art folder, not in it. Row 9 is there to be left out by the range, rows 7
    // and 9 by their empty soul.
    write("../items.csv", "no,grade,soul\n7,1,\n8,2,x\n9,3,\n");
    write("templates/page.xml", "<page><params grade=\"\"/>{{grade}}</page>");
    // Picture 8 is named twice, by hand and by the rows. The one written by hand must win, and 7
    // still comes from its row.
    write("pictures/a.txt",
          "folder data\npage\n    8.text grade=mine\n\nrows items.csv no=7..8\npage\n    {{no}}.text\n");
    // A column name alone picks the rows that have something in it, here only 8.
    write("pictures/b.txt", "folder data/soul\nrows items.csv soul\npage\n    {{no}}.text\n");
    ASSERT_TRUE(Workshop(art_, out_).drawAll());
    EXPECT_EQ(fileText("app/data/7.text"), "<page>1</page>\n");
    EXPECT_EQ(fileText("app/data/8.text"), "<page>mine</page>\n");
    EXPECT_FALSE(fs::exists(out_ / "app/data/9.text"));
    EXPECT_FALSE(fs::exists(out_ / "app/data/soul/7.text"));
    EXPECT_EQ(fileText("app/data/soul/8.text"), "<page>2</page>\n");
}

TEST_F(WorkshopTest, DrawsOnlyWhatChanged) {
    auto square = [](const char* size) {
        return std::string("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"") + size + "\" height=\"4\"/>";
    };
    write("templates/one.svg", square("4"));
    write("templates/two.svg", square("4"));
    // Names under document/ go to the downloads, the others into the app. gone exists only to be
    // taken off the list later.
    write("pictures/list.txt", "folder image\none\n    one\ntwo\n    document/two\n    gone\n");
    ASSERT_TRUE(Workshop(art_, out_).drawAll());
    fs::path one = out_ / "app/image/one.png", two = out_ / "downloads/image/document/two.png";
    ASSERT_TRUE(fs::exists(one) && fs::exists(two) && fs::exists(out_ / "app/image/gone.png"));

    // The times are set back an hour, because two drawings in quick succession could carry the
    // same time and a new one would not be noticed.
    auto longAgo = fs::last_write_time(one) - std::chrono::hours(1);
    fs::last_write_time(one, longAgo);
    fs::last_write_time(two, longAgo);
    // Only the template of two changes, and the list loses gone. So one must keep its old time,
    // two must get a newer one, and the third file must be removed.
    write("templates/two.svg", square("8"));
    write("pictures/list.txt", "folder image\none\n    one\ntwo\n    document/two\n");
    ASSERT_TRUE(Workshop(art_, out_).drawAll());
    EXPECT_EQ(fs::last_write_time(one), longAgo);
    EXPECT_GT(fs::last_write_time(two), longAgo);
    EXPECT_FALSE(fs::exists(out_ / "app/image/gone.png"));
}

}  // namespace
