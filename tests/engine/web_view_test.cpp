/*
 * Loads small pages from a local test server into a web view and checks the text it extracts, the
 * callbacks it makes and the pixels it draws. The load helper drives this: it clears the list of
 * callbacks, starts a load and lets frames run until one has been made, so the checks after it see
 * the outcome of that load.
 */
#include "engine/web_view.h"

#include "support/frames.h"
#include "support/http_server.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

TEST(WebView, ShowsWhatAPageSays) {
    HttpServer server;
    server.answer("/policy", {200, R"(<!DOCTYPE html><html><head><title>Not shown</title>
        <style>p { color: red; }</style></head>
        <body><!-- nor this <p> --><h1>隐私 政策</h1><P class="a">One &lt;b&gt;,
        <b>two</b> &amp; 2 < three&#33;<br/>A &unknown; &#x4f60;</p>
        <script>if (a < b) alert("</b>");</SCRIPT><div><p>End</p></div></body></html>)"});
    // Ends inside an open tag and an entity: the text so far must be kept, with the unfinished
    // entity as written.
    server.answer("/cut", {200, "<p>Begin<b>ning &am"});
    server.answer("/gone", {404, "<p>No such page</p>"});

    Stage stage(200, 100);
    Ref<WebView> view = WebView::create();
    view->setContentSize({160, 60});
    view->setPosition(100, 50);
    stage.scene->addChild(view);
    std::vector<std::string> told;
    view->setFinishedCallback([&](WebView*, const std::string&) { told.push_back("finished"); });
    view->setFailedCallback([&](WebView*, const std::string&) { told.push_back("failed"); });
    auto load = [&](const std::string& path) {
        told.clear();
        view->load(server.url(path));
        EXPECT_TRUE(framesUntil([&] { return !told.empty(); }));
    };
    load("/policy");
    EXPECT_THAT(told, ElementsAre("finished"));
    EXPECT_EQ(view->getText(), "隐私 政策\nOne <b>, two & 2 < three!\nA &unknown; 你\nEnd\n");
    EXPECT_GT(view->getInnerSize().height, 100);  // wrapped, and more than fits

    // On white paper that ends with the view.
    Letters rows = shown(stage, 0, 0, 200, 100);
    // A 160 by 60 view centred on (100, 50) starts at column 100 - 80 = 20 and covers rows 20 to
    // 79, so row 10 shows the bare stage.
    EXPECT_EQ(rows[50].substr(0, 22), "....................ww");
    EXPECT_EQ(rows[10], std::string(200, '.'));
    EXPECT_TRUE(std::any_of(rows.begin(), rows.end(),
                            [](const std::string& row) { return row.find('.', 25) < 170; }));

    load("/gone");
    EXPECT_THAT(told, ElementsAre("failed"));
    load("/cut");
    EXPECT_EQ(view->getText(), "Beginning &am");

    // Refused addresses aren't fetched; of two loads the last counts.
    told.clear();
    view->setShouldStartCallback([](WebView*, const std::string& url) { return url.ends_with("policy"); });
    view->load(server.url("/policy"));
    // Were this one fetched, its 404 would bring a failure instead of the single finish.
    view->load(server.url("/gone"));
    EXPECT_TRUE(framesUntil([&] { return !told.empty(); }));
    EXPECT_THAT(told, ElementsAre("finished"));
}
