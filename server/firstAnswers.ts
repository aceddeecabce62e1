/*
 * Runs the modules' own `look` methods on the user's call and gathers just the `info` of their
 * replies into one object. The settings of the forms come first, under one key for each form, then
 * the warehouses, grades and tutorials.
 */
import type { FieldsModule } from "../contract/bills";
import type { FirstAnswers } from "../contract/replies/logins";
import type { Call } from "./calls/call";
import { changeableForms } from "./formFields";
import fieldsModule from "./modules/fields_m";
import goods from "./modules/goods";
import home from "./modules/index";
import warehouse from "./modules/warehouse";

/** What the paths of the first screens would tell this user. */
export function firstAnswers(call: Call): FirstAnswers {
  // `fields` is replaced whole, so `getCfg` sees the form's name and none of the fields that came
  // with the call.
  const fieldsOf = (module: FieldsModule) => fieldsModule.getCfg.look({ ...call, fields: { module } }).info;
  const fields = Object.fromEntries(changeableForms.map((module) => [`fields-${module}`, fieldsOf(module)]));
  return {
    ...(fields as Record<`fields-${FieldsModule}`, ReturnType<typeof fieldsOf>>),
    warehouses: warehouse.all.look(call).info,
    grades: goods.getGradeInfo.look(call).info,
    tutorials: home.getVideo.look(call).info,
  };
}
