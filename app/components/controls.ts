import { ActionSheet, Button, Cell, CellGroup, Checkbox, Dialog, Field, Icon, Loading, Switch } from "vant";
import type { App } from "vue";
// Each control brings its own style: all of them together weigh more than the rest of the application.
import "vant/es/action-sheet/style/index";
import "vant/es/button/style/index";
import "vant/es/cell/style/index";
import "vant/es/cell-group/style/index";
import "vant/es/checkbox/style/index";
import "vant/es/dialog/style/index";
import "vant/es/field/style/index";
import "vant/es/icon/style/index";
import "vant/es/loading/style/index";
import "vant/es/switch/style/index";
import "./controls.css";

const controls = [ActionSheet, Button, Cell, CellGroup, Checkbox, Dialog, Field, Icon, Loading, Switch];

/** The controls that any template may use by their tags. */
export const installControls = (app: App) => controls.forEach((control) => app.use(control));
