// After Effects runs this to open a template. The first line, which the program puts in front, names the data file: items selected, 1 for
// a new project, and the template's own project.
(function () {
    var file = new File (dataPath);
    if (! file.open ("r")) return;
    file.encoding = "UTF-8";
    var lines = file.read().split ("\n"), project = new File (lines[2]);
    file.close();

    if (lines[2] != "" && project.exists)
        lines[1] == "1" ? app.open (project) : app.project.importFile (new ImportOptions (project));
})();
