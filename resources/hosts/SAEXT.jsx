// After Effects runs this to open what the program hands over. The first line, which the program puts in front, names the data file:
// items selected, 1 for a new project, then 1 and a project with its footage, or 0 and footage alone.
(function () {
    function read (path) {
        var file = new File (path);
        if (! file.open ("r")) return [];
        file.encoding = "UTF-8";
        var lines = file.read().split ("\n");
        file.close();
        return lines;
    }

    function importAll (names) {
        for (var i = 0; i < names.length; ++i) {
            var file = new File (names[i]);
            if (names[i] != "" && file.exists)
                app.project.importFile (new ImportOptions (file));
        }
    }

    var lines = read (dataPath);
    if (lines.length < 3) return;

    var hasProject = lines[2] == "1", project = hasProject ? lines[5] : "";

    if (lines[1] == "1")
        project != "" ? app.open (new File (project)) : app.newProject();
    else if (project != "")
        importAll ([project]);

    importAll ((lines[hasProject ? 9 : 5] || "").split (","));
})();
